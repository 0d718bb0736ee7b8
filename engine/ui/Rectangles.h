#pragma once
// Where interface objects are, in the world and on the screen. Screen points are pixels from the lower left.
#include "engine/scene/Place.h"
#include <array>
#include <optional>

namespace engine
{
class SceneObject;

// Returns the corners: bottom left, top left, top right, bottom right.
std::array<Vec3, 4> WorldCorners(const SceneObject& object);

// Local points are in the object's own space, around its pivot. Nullopt if no canvas is above, and from
// ScreenToLocal also if the scale is 0.
std::optional<Vec2> ScreenToLocal(const SceneObject& object, Vec2 screenPoint);
std::optional<Vec2> LocalToScreen(const SceneObject& object, Vec2 localPoint);

// Returns how far a range has to move to lie within the limits. One that is too long ends at `highest` if it reaches
// beyond that, and otherwise begins at `lowest`.
float WayInside(float low, float high, float lowest, float highest);

// Moves an object sideways until it is within its parent's rectangle, with a margin on both sides.
void KeepInParent(SceneObject& object, float margin);

// Whether the point lies in the object's rectangle.
bool ContainsScreenPoint(const SceneObject& object, Vec2 screenPoint);
} // namespace engine
