#pragma once
// Briefly marks where something does damage on the battlefield:
//
//     DebugDamageVisual::ShowSphere(place, {radius, 1, radius}, 0.5f).Forget();
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Vectors.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Component.h"

namespace debug
{
class DebugDamageVisual : public engine::Component, public engine::IFrameStep
{
    REFLECTED(DebugDamageVisual)
  public:
    // Shows a mark in the world for `dur` seconds of game time.
    static Task<> ShowBox(Vec3 pos, Vec3 scale, float dur);
    static Task<> ShowSphere(Vec3 pos, Vec3 scale, float dur);

    void Show(Vec3 pos, Vec3 scale, float dur);
    void OnFrame() override;

  private:
    double _showStartTime = 0;
    float _dur = 0;
};
} // namespace debug
