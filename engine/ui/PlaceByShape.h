#pragma once
// Places an object differently on wide screens, upright tablets and long phones. Templates have the other places beside
// the usual one:
//
//     { "name": "Battle", "anchors": "bottom", "position": [0, 286], "size": [560, 176],
//       "wide": { "anchors": "bottom-right", "position": [-40, 24], "scale": 1.3 }, "tablet": { "scale": 0.9 } }
//
// A screen is wide when it is wider than high; an upright tablet is lower than a phone of its width, and a long phone
// is more than twice as high as wide. Values missing from "wide", "tablet" or "long" stay as on a phone. With a scale,
// filled sides still reach as far: the object has less room, but shows its content larger. On the root of a screen,
// this applies to the whole screen. An object whose usual scale is 0 only appears on other screens. A copy of a
// template that changes the usual place has to repeat the others.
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
    void SetPlace(ScreenShape shape, const PlaceInParent& place); // call it before the object wakes
    void FitToScreen();

    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override { FitToScreen(); }

  private:
    struct Places
    {
        std::optional<PlaceInParent> on[4]; // places by shape, if they differ; the current shape's entry is outdated
    };

    Places _places;
    ScreenShape _shape = ScreenShape::Phone;
};
} // namespace engine
