#pragma once
// Lets clips animate one value of an image's material, such as a wipe. The image gets a material of its own.
//
//     { "type": "AnimatableUIMaterialProperties", "propertyName": "_MaskWipeControl", "propertyValue": 1 }
#include "engine/draw/Material.h"
#include "engine/scene/SceneObject.h"

class AnimatableUIMaterialProperties : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(AnimatableUIMaterialProperties)
  public:
    void OnStarted() override;
    void OnLateFrame() override;

  private:
    std::string _propertyName = "_MaskWipeControl";
    float _propertyValue = 0;
    engine::Share<engine::Material> _material; // if null, the image's own material is used

    std::shared_ptr<engine::Material> _modifiedMaterial;
};
