#pragma once
// What the player's device can bear. Kept for those who ask; drawing here costs the same at each level.
#include "engine/scene/Engine.h"

namespace engine
{
class Quality : public EnginePart
{
  public:
    int level = 2; // 0 low, 1 medium, 2 high
    float shadowDistance = 50;
    int targetFrameRate = 60;
    int uploadMilliseconds = 2; // of each frame, for what was loaded

    void OnStep(Step) override {}
};
} // namespace engine
