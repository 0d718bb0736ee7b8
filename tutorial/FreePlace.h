#pragma once
// Room for a box: where it hides no hand that points, nothing that is spoken of on home and among the heroes, and in a
// battle neither the player's points, nor the enemies' path and its goal, nor the card that introduces a new enemy.
//
//     const Task<> standing = StandFree(box, {{960, 300}, {700, 340}}, {0.5f, 0.2f});
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Object.h"
#include "ZorvikCore/Vectors.h"
#include <vector>

namespace engine
{
class SceneObject;
}

namespace tutorial
{
// Ends when the screen, or the battle's camera, has come in and stands still: a box shown before would jump.
Task<> AwaitRest(Ref<engine::SceneObject> overlay);

// Places the box as near to the wanted place as it can be, and in the first of the sizes if that makes no great
// difference. Until the flow is ended, the box moves when the camera has moved.
Task<> StandFree(Ref<engine::SceneObject> box, std::vector<Vec2> sizes, Vec2 wanted);
} // namespace tutorial
