#include "shell/ProfilerService.h"

void ProfilerService::StartFPSCounter(const std::string&) {}

std::optional<FrameRates> ProfilerService::EndFPSCounter(const std::string&)
{
    return {};
}

bool ProfilerService::AllowProfilerOverlay()
{
    return false;
}
