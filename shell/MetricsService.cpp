#include "shell/MetricsService.h"
#include "ZorvikCore/Clock.h"
#include "engine/device/Application.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/AppLoopEvents.h"
#include <cmath>

MetricsService::MetricsService()
{
    engine::MemoryIsLow::RegisterListener<&MetricsService::OnLowMemory>(this);
    AppLoopEvents::OnApplicationFocus::RegisterListener<&MetricsService::OnAppFocusChanged>(this);
}

void MetricsService::OnLowMemory()
{
    _lowMemoryEvents++;
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_lowmemorywarning(_lowMemoryEvents, static_cast<int>(std::lrint(_secondsInBackground)));
}

void MetricsService::OnAppFocusChanged(bool isFocused)
{
    if (!isFocused)
        _timeOfLostFocus = Clock::Seconds();
    else if (_timeOfLostFocus > 0)
        _secondsInBackground += Clock::Seconds() - std::exchange(_timeOfLostFocus, 0);
}
