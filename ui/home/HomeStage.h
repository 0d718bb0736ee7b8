#pragma once
// The place in which the player's avatar stands: the world behind the home screen, "stage-home".
//
//     _stage->ShowHero(row->AssetName.Str(), GetResourceGroup()).Forget();    // the hero before stays meanwhile
//     _stage->Greet();
#include "engine/scene/SceneObject.h"
#include "engine/world/Camera.h"

namespace home
{
class HomeStage : public engine::Component, public engine::IFrameStep
{
    REFLECTED(HomeStage)
  public:
    // Shows a hero by the name of his own template, in lower case. Of two quick changes, the last one wins.
    Task<> ShowHero(std::string assetName, std::string resourceGroup);
    static Task<> DrawBeforehand(std::string assetName, std::string resourceGroup); // the hero keeps no frame waiting
    void PlayIdle();
    void Greet();        // a touched hero does something
    void FollowFinger(); // the view swings around the hero until the finger is lifted; then back

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override;

  private:
    void FitToScreen();

    Ref<engine::SceneObject> _heroPlace, _hero;
    Ref<engine::Camera> _camera;

    // For screens that are wider than high: from where and how the camera looks.
    Ref<engine::SceneObject> _wideView;
    engine::Lens _wideLens;

    struct View
    {
        Vec3 position;
        Quat rotation;
        engine::Lens lens;
    };
    std::optional<View> _highView;
    float _maxSwing = 16, _swing = 0; // degrees
    std::optional<Vec2> _finger;
    Turns _heroes;
};
} // namespace home
