#pragma once
// Measures frames per second over a stretch of play. Its owner updates it once per frame.
#include <cstdint>

class FPSCounter
{
  public:
    struct PerformanceData
    {
        float minFps = 0, maxFps = 0, sumOfFPSForAllFrames = 0;
        int numFrames = 0;

        float averageFps() const { return numFrames == 0 ? 0 : sumOfFPSForAllFrames / static_cast<float>(numFrames); }
    };

    PerformanceData Data;

    void Start() { Data = {.minFps = 2147483648.0f}; }
    void Update();
};
