#pragma once
// On a screen of another shape than a phone held upright, an object lies somewhere else. Templates say it beside its usual
// place:
//
//     { "name": "Battle", "anchors": "bottom", "position": [0, 286], "size": [560, 176],
//       "wide": { "anchors": "bottom-right", "position": [-40, 24], "scale": 1.3 }, "tablet": { "scale": 0.9 } }
//
// A screen is wide when it is wider than high; an upright tablet is lower than a phone of its width, and a long phone is
// more than twice as high as wide. Values that "wide", "tablet" or "long" lacks stay as on a phone. With a scale, filled
// sides still reach as far: the object has room for less, but shows it larger. On the root of a screen, that goes for the
// whole screen. An object whose usual scale is 0 is only seen on other screens. Whoever changes the usual place in a copy
// of a template says the others again.
#include "engine/scene/SceneObject.h"
#include <optional>

namespace engine
{
enum class ScreenShape
{
    Phone,
    Long,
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
    void SetPlace(ScreenShape shape, const PlaceInParent& place); // before the object wakes
    void FitToScreen();

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override { FitToScreen(); }

  private:
    struct Places
    {
        std::optional<PlaceInParent> on[4]; // places by shape, where they differ; that of the present shape is old
    };

    Places _places;
    ScreenShape _shape = ScreenShape::Phone;
};
} // namespace engine
