#pragma once
// Where a display has holes and round corners, nothing may lie that is read or touched. Screens keep away from there by
// themselves (ScreenController.h); these are for what lies above them, and for what shall reach to the edges.
//
//     { "name": "Panel", "anchors": "fill", "components": [ { "type": "FitsSafeSpace" } ] }
#include "engine/draw/Edges.h"
#include "engine/scene/Component.h"

// Fills its parent but for that space.
class FitsSafeSpace : public engine::Component, public engine::IFrameStep
{
    REFLECTED(FitsSafeSpace)
  public:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

  private:
    engine::Edges _insets{-1, -1, -1, -1};
};

// On a screen that keeps away, reaches to the edges of the display.
class IgnoreSafeSpace : public engine::Component
{
    REFLECTED(IgnoreSafeSpace)
  public:
    void OnStarted() override;
};
