#pragma once
// Where the screen is wider than high, an object lies somewhere else. Templates say it beside its usual place:
//
//     { "name": "Battle", "anchors": "bottom", "position": [0, 286], "size": [560, 176],
//       "wide": { "anchors": "bottom-right", "position": [-40, 24], "scale": 1.3 } }
//
// What isn't said there stays as it is upright. With a scale, sides that are filled still reach as far: there is room for
// less, but all of it is larger. On the root of a screen, that goes for the whole screen. What has a scale of 0 upright is
// only there on wide screens. Whoever changes the usual place in a copy of a template says the wide one again.
#include "engine/scene/SceneObject.h"

namespace engine
{
struct PlaceInParent
{
    Anchoring anchoring;
    Vec3 scale{1, 1, 1};
};

class WidePlace : public Component, public IFrameStep
{
    REFLECTED(WidePlace)
  public:
    void SetWidePlace(const PlaceInParent& place) { _otherPlace = place; } // before it wakes
    void FitToScreen();

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override { FitToScreen(); }

  private:
    PlaceInParent _otherPlace; // which it has when the screen is turned
    bool _isWide = false;
};
} // namespace engine
