#pragma once
// The current quality of the graphics. At the lowest level the world is drawn with a quarter of the pixels.
#include "engine/scene/Engine.h"

namespace engine
{
class Quality : public EnginePart
{
  public:
    int level = 2; // 0 low, 1 medium, 2 high
    float shadowDistance = 50;
    int targetFrameRate = 60;
    int uploadMilliseconds = 2; // per frame, for uploading pictures; set, but not used

    void OnStep(Step) override {}
};
} // namespace engine
