#pragma once
// The game's clock. It follows the server's clock, not the device's, and the server may shift it for an account.
//
//     const TimeSpan left = offer.End - TimeService::UTCNow();
//     text = TimeService::GetDynamicTimeLeft(left);                      // 2h 15m
//
// Before the service is registered, and before it knows the server's clock, it shows the device's time.
// Main thread only.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Services.h"
#include <string_view>

struct TimeOffset
{
    int days = 0; // days, hours and minutes by which the server shifts the account's clock
    int hours = 0;
    int minutes = 0;
    TimeSpan skew; // device time minus server time
};

// The game's clock has shifted, either for the account or because the server's clock is now known more exactly.
struct TimeOffsetChangedEvent : Event<TimeOffsetChangedEvent, const TimeOffset&>
{
};

// A new day has begun on the game's clock, in UTC. Fires only for the first midnight after a TimeOffsetChangedEvent.
struct DailyRolloverEvent : Event<DailyRolloverEvent>
{
};

enum class DynamicTimeDisplayMode : std::int32_t
{
    Default,
    HideZeroSeconds, // despite its name, the only one that shows "0s" when no time is left
    HideSeconds,
    TwoTimeComponents
};

class TimeService : public Service
{
  public:
    TimeService();

    using GetTimeOffsetDelegate = Delegate<TimeOffset()>;
    GetTimeOffsetDelegate GetTimeOffset; // set by the account service

    static DateTime UTCNow();
    static DateTime Now(); // in the device's zone
    static DateTime DeviceUTCNow() { return DateTime::UtcNow(); }

    static DateTime GetEpoch() { return DateTime::FromUnixSeconds(0); }
    static DateTime UnixTimeStampToUTCDateTime(std::int64_t seconds) { return DateTime::FromUnixSeconds(seconds); }
    static TimeSpan GetTimeSpanUTC(DateTime time) { return time.ToUtc() - GetEpoch(); }
    static std::int64_t GetUnixTimeStampUTCSeconds(DateTime time) { return time.UnixSeconds(); }

    // Returns `format` with the span in place of {0}: "1d 2h 3m". Seconds are only shown if there are no hours.
    static std::string GetDynamicTimeLeft(TimeSpan left, std::string_view format = "{0}",
                                          DynamicTimeDisplayMode mode = DynamicTimeDisplayMode::Default);

  private:
    void OnTimeOffsetChanged(const TimeOffset&);
    Task<> AwaitMidnight();

    Task<> _midnight = DoneTask(); // the flow that waits for _tomorrow
    DateTime _tomorrow;            // the next midnight
};
