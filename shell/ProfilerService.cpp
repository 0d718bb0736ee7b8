#include "shell/ProfilerService.h"
#include "ZorvikCore/MainLoop.h"
#include "services/GameDefs.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/StartupManager.h"
#include <algorithm>
#include <cmath>

void FPSCounter::Update()
{
    const double seconds = MainLoop::UnscaledFrameTime();
    if (seconds < 1e-6) return;
    const auto fps = static_cast<float>(1 / seconds);
    Data.minFps = std::min(Data.minFps, fps);
    Data.maxFps = std::max(Data.maxFps, fps);
    Data.sumOfFPSForAllFrames += fps;
    Data.numFrames++;
}

ProfilerService::ProfilerService()
{
    AppLoopEvents::OnUpdate::RegisterListener<&ProfilerService::OnUpdate>(this);
}

void ProfilerService::OnUpdate()
{
    for (auto& [key, counter] : _keysToFpsCounters) counter.Update();
}

std::optional<FrameRates> ProfilerService::EndFPSCounter(const std::string& key)
{
    const auto found = _keysToFpsCounters.find(key);
    if (found == _keysToFpsCounters.end()) return {};
    const FPSCounter::PerformanceData& data = found->second.Data;
    if (data.numFrames == 0) return FrameRates();
    const auto rounded = [](float value) { return static_cast<int>(std::lrint(value)); };
    return FrameRates{rounded(data.minFps), rounded(data.maxFps), rounded(data.averageFps())};
}

bool ProfilerService::AllowProfilerOverlay()
{
    return SO_GameDefs::Current().mainMenuShowDebugOption;
}

static Task<TaskResult> StartProfiler()
{
    ServicesManager::Set<ProfilerService>(Make<ProfilerService>());
    ServicesManager::Set<MemoryService>(Make<MemoryService>());
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"Profiler", &StartProfiler, {.after = {"preload"}}};
