#pragma once
// Measures frames per second under a name:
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

    void StartFPSCounter(const std::string& key) { _keysToFpsCounters[key].Start(); } // restarts an existing one
    std::optional<FrameRates> EndFPSCounter(const std::string& key);                  // the counter keeps running

    static bool AllowProfilerOverlay(); // set in the game's definitions

  private:
    void OnUpdate();

    std::map<std::string, FPSCounter> _keysToFpsCounters;
};

// A placeholder for memory statistics.
class MemoryService : public Service
{
};
