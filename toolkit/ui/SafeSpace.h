#pragma once
// Texts and buttons must not lie at a display's holes and round corners. Screens keep away from there by themselves
// (ScreenController.h); these components are for objects above the screens, or up to the edges.
//
//     { "name": "Panel", "anchors": "fill", "components": [ { "type": "FitsSafeSpace" } ] }
#include "engine/draw/Edges.h"
#include "engine/scene/Component.h"

// Fills the parent but for holes and round corners.
class FitsSafeSpace : public engine::Component, public engine::IFrameStep
{
    REFLECTED(FitsSafeSpace)
  public:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

  protected:
    virtual engine::Edges Insets() const; // in units of the canvas

  private:
    engine::Edges _insets{-1, -1, -1, -1};
};

// Reaches to the edges of the display, on a screen that keeps away from them.
class IgnoreSafeSpace : public FitsSafeSpace
{
    REFLECTED(IgnoreSafeSpace)
  protected:
    engine::Edges Insets() const override;
};
