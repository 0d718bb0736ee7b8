#pragma once
// Frames a second, counted for anybody under a name:
//
//     profiler->StartFPSCounter("gameplay");
//     if (const auto fps = profiler->EndFPSCounter("gameplay")) Report(fps->min, fps->max, fps->average);
#include "ZorvikCore/Services.h"
#include "shell/FPSCounter.h"
#include <map>
#include <optional>
#include <string>

struct FrameRates
{
    int min = 0, max = 0, average = 0;
};

class ProfilerService : public Service
{
  public:
    ProfilerService();

    void StartFPSCounter(const std::string& key) { _keysToFpsCounters[key].Start(); } // anew, if there is one
    std::optional<FrameRates> EndFPSCounter(const std::string& key);                  // the counter goes on

    static bool AllowProfilerOverlay(); // as the game's definitions say

  private:
    void OnUpdate();

    std::map<std::string, FPSCounter> _keysToFpsCounters;
};

// Holds a place for what may be known about memory.
class MemoryService : public Service
{
};
