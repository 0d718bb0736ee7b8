#pragma once
// Room for a box: where it hides no hand that points, and in a battle neither the enemies' path, nor what they want, nor
// a hero in his row.
//
//     const BoxPlace place = co_await FindFreePlace(overlay, {{960, 300}, {740, 300}}, {0.5f, 0.2f});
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
struct BoxPlace
{
    Vec2 size;
    Vec2 middle; // share of the screen
};

// As near to the wanted place as it can be, and in the first of the sizes if that makes no great difference.
Task<BoxPlace> FindFreePlace(Ref<engine::SceneObject> overlay, std::vector<Vec2> sizes, Vec2 wanted);
} // namespace tutorial
