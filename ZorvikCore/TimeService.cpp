#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>

namespace
{
DateTime Corrected(DateTime device)
{
    const auto* service = ServicesManager::Get<TimeService>();
    const TimeOffset offset = service ? service->GetTimeOffset() : TimeOffset();
    return device + TimeSpan::FromDays(offset.days) + TimeSpan::FromHours(offset.hours) +
           TimeSpan::FromMinutes(offset.minutes) - offset.skew;
}
} // namespace

TimeService::TimeService()
{
    TimeOffsetChangedEvent::RegisterListener<&TimeService::OnTimeOffsetChanged>(this);
}

// Restarts the wait for midnight. If the old midnight has passed unnoticed, announces the new day itself.
void TimeService::OnTimeOffsetChanged(const TimeOffset&)
{
    const bool isNewDay = _midnight.IsRunning() && UTCNow() >= _tomorrow;
    _midnight.Core()->End();
    _midnight = AwaitMidnight();
    if (isNewDay) DailyRolloverEvent::Fire();
}

// Delays stand still while the device sleeps, so the flow looks at the clock every minute.
Task<> TimeService::AwaitMidnight()
{
    _tomorrow = UTCNow().Date() + TimeSpan::FromDays(1);
    for (DateTime now = UTCNow(); now < _tomorrow; now = UTCNow())
        co_await Delay(std::min((_tomorrow - now).TotalSeconds(), 60.0));
    DailyRolloverEvent::Fire();
}

DateTime TimeService::UTCNow()
{
    return Corrected(DateTime::UtcNow());
}

DateTime TimeService::Now()
{
    return Corrected(DateTime::Now());
}

std::string TimeService::GetDynamicTimeLeft(TimeSpan left, std::string_view format, DynamicTimeDisplayMode mode)
{
    using enum DynamicTimeDisplayMode;
    const int mostParts = mode == TwoTimeComponents ? 2 : 4;
    std::string text;
    int parts = 0;
    const auto write = [&](int number, char unit) {
        if (parts++ > 0) text += ' ';
        text += std::to_string(number) + unit;
    };
    if (left.Days() >= 1) write(left.Days(), 'd');
    if (left.Hours() >= 1) write(left.Hours(), 'h');
    if (parts < mostParts && (left.Minutes() > 0 || left.TotalMinutes() >= 1)) write(left.Minutes(), 'm');
    const bool hasSeconds = mode != HideSeconds && (left > TimeSpan() || mode == HideZeroSeconds);
    if (left.Hours() == 0 && parts < mostParts && hasSeconds) write(left.Seconds(), 's');
    return Format(format, text);
}
