#pragma once
// Components that keep texts and buttons clear of a display's cutouts and rounded corners. Screens do so by themselves
// (ScreenController.h); these are for objects above the screens, or reaching to the edges.
//
//     { "name": "Panel", "anchors": "fill", "components": [ { "type": "FitsSafeSpace" } ] }
#include "engine/draw/Edges.h"
#include "engine/scene/Component.h"

// Fills the parent except for cutouts and rounded corners.
class FitsSafeSpace : public engine::Component, public engine::IFrameStep
{
    REFLECTED(FitsSafeSpace)
  public:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;

  protected:
    virtual engine::Edges Insets() const; // in canvas units

  private:
    engine::Edges _insets{-1, -1, -1, -1};
};

// Fills the whole display, even though the screen around it is confined to the safe area.
class IgnoreSafeSpace : public FitsSafeSpace
{
    REFLECTED(IgnoreSafeSpace)
  protected:
    engine::Edges Insets() const override;
};
