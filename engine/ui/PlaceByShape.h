#pragma once
// On a screen of another shape than a phone held upright, an object lies somewhere else. Templates say it beside its usual
// place:
//
//     { "name": "Battle", "anchors": "bottom", "position": [0, 286], "size": [560, 176],
//       "wide": { "anchors": "bottom-right", "position": [-40, 24], "scale": 1.3 }, "tablet": { "scale": 0.9 } }
//
// A screen is wide when it is wider than high; an upright tablet is lower than a phone of its width. What isn't said there
// stays as it is upright. With a scale, sides that are filled still reach as far: there is room for less, but all of it is
// larger. On the root of a screen, that goes for the whole screen. What has a scale of 0 upright is only there on other
// screens. Whoever changes the usual place in a copy of a template says the others again.
#include "engine/scene/SceneObject.h"
#include <optional>

namespace engine
{
enum class ScreenShape
{
    Phone,
    Tablet,
    Wide
};

struct PlaceInParent
{
    Anchoring anchoring;
    Vec3 scale{1, 1, 1};
};

class PlaceByShape : public Component, public IFrameStep
{
    REFLECTED(PlaceByShape)
  public:
    void SetPlace(ScreenShape shape, const PlaceInParent& place); // before it wakes
    void FitToScreen();

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override { FitToScreen(); }

  private:
    struct Places
    {
        std::optional<PlaceInParent> on[3]; // each shape that has one of its own; the present one's is old
    };

    Places _places;
    ScreenShape _shape = ScreenShape::Phone;
};
} // namespace engine
