#pragma once
// Points in time and spans between them, in ticks of 100 ns. Times reach from year 1 to the end of 9999; values outside
// the range of either type are clamped.
//
//     DateTime end = DateTime::UtcNow() + TimeSpan::FromHours(2);
//     if ((end - now).TotalMinutes() < 1) ...
//     DateTime(2024, 1, 5, 18)                          // the fifth of January, six in the evening
//
// The kind says whether a time is UTC or local. Comparing and subtracting only look at the ticks: convert both sides to
// the same kind first. The game's own time is `TimeService::UTCNow()`, which follows the server's clock.
#include <compare>
#include <cstdint>
#include <limits>
#include <string>

class TimeSpan
{
  public:
    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr std::int64_t TicksPerDay = 86'400 * TicksPerSecond;

    constexpr TimeSpan() = default;
    constexpr explicit TimeSpan(std::int64_t ticks) : _ticks(ticks) {}

    static constexpr TimeSpan Min() { return TimeSpan(std::numeric_limits<std::int64_t>::min()); }
    static constexpr TimeSpan Max() { return TimeSpan(std::numeric_limits<std::int64_t>::max()); }

    // Rounded to the nearest tick.
    static TimeSpan FromDays(double days);
    static TimeSpan FromHours(double hours);
    static TimeSpan FromMinutes(double minutes);
    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromMilliseconds(double milliseconds);

    constexpr std::int64_t Ticks() const { return _ticks; }

    // The parts as a clock shows them: 0 to 23 hours, 0 to 59 minutes. All are negative in a negative span.
    constexpr int Days() const { return static_cast<int>(_ticks / TicksPerDay); }
    constexpr int Hours() const { return static_cast<int>(_ticks / (3'600 * TicksPerSecond) % 24); }
    constexpr int Minutes() const { return static_cast<int>(_ticks / (60 * TicksPerSecond) % 60); }
    constexpr int Seconds() const { return static_cast<int>(_ticks / TicksPerSecond % 60); }
    constexpr int Milliseconds() const { return static_cast<int>(_ticks / 10'000 % 1'000); }

    // The whole span in one unit.
    constexpr double TotalDays() const { return static_cast<double>(_ticks) / TicksPerDay; }
    constexpr double TotalHours() const { return static_cast<double>(_ticks) / (3'600 * TicksPerSecond); }
    constexpr double TotalMinutes() const { return static_cast<double>(_ticks) / (60 * TicksPerSecond); }
    constexpr double TotalSeconds() const { return static_cast<double>(_ticks) / TicksPerSecond; }
    constexpr double TotalMilliseconds() const { return static_cast<double>(_ticks) / 10'000; }

    // "1.02:03:04.5000000"; days and fraction are left out if they are 0.
    std::string ToText() const;
    static bool FromText(const std::string& text, TimeSpan& span);

    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b)
    {
        std::int64_t sum = 0;
        if (!__builtin_add_overflow(a._ticks, b._ticks, &sum)) return TimeSpan(sum);
        return a._ticks < 0 ? Min() : Max();
    }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b)
    {
        std::int64_t difference = 0;
        if (!__builtin_sub_overflow(a._ticks, b._ticks, &difference)) return TimeSpan(difference);
        return a._ticks < 0 ? Min() : Max();
    }
    friend constexpr TimeSpan operator-(TimeSpan span) { return TimeSpan() - span; }
    constexpr TimeSpan& operator+=(TimeSpan span) { return *this = *this + span; }
    constexpr TimeSpan& operator-=(TimeSpan span) { return *this = *this - span; }
    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;

  private:
    std::int64_t _ticks = 0;
};

enum class TimeKind : std::int32_t
{
    Unspecified, // ToUtc treats it as local, ToLocal as UTC
    Utc,
    Local
};

class DateTime
{
  public:
    // The first moment of year 1.
    constexpr DateTime() = default;
    constexpr explicit DateTime(std::int64_t ticks, TimeKind kind) : _ticks(Bounded(ticks)), _kind(kind) {}
    // Parts outside the calendar are clamped: 31 April becomes 30 April.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
             TimeKind kind = TimeKind::Unspecified);

    static constexpr DateTime Min() { return {}; }
    static constexpr DateTime Max() { return DateTime(MaxTicks, TimeKind::Unspecified); }

    // The present time by the device's clock.
    static DateTime UtcNow();
    static DateTime Now();

    static bool IsDate(int year, int month, int day);

    constexpr std::int64_t Ticks() const { return _ticks; } // since the first moment of year 1
    constexpr TimeKind Kind() const { return _kind; }

    int Year() const;
    int Month() const; // 1 to 12
    int Day() const;
    constexpr int DayOfWeek() const { return static_cast<int>((_ticks / TimeSpan::TicksPerDay + 1) % 7); } // 0: Sunday
    constexpr int Hour() const { return TimeOfDay().Hours(); }
    constexpr int Minute() const { return TimeOfDay().Minutes(); }
    constexpr int Second() const { return TimeOfDay().Seconds(); }
    constexpr int Millisecond() const { return TimeOfDay().Milliseconds(); }

    constexpr DateTime Date() const { return *this - TimeOfDay(); } // midnight
    constexpr TimeSpan TimeOfDay() const { return TimeSpan(_ticks % TimeSpan::TicksPerDay); }

    // Returns the same day of another month, or the last day of that month if it is too short.
    DateTime AddMonths(int months) const;

    // Converts by the device's time zone. When summer time ends, an hour occurs twice: it is treated as standard time.
    DateTime ToUtc() const;
    DateTime ToLocal() const;

    // Whole seconds since 1970, truncated towards zero.
    std::int64_t UnixSeconds() const;
    static DateTime FromUnixSeconds(std::int64_t seconds);

    // Ticks since 1601, as the game server writes times; earlier ones are 0. Here, unspecified times count as UTC.
    std::int64_t FileTime() const;
    static DateTime FromFileTime(std::int64_t fileTime);

    // Time and kind in one number. Read in another time zone, a local time is the same moment, but another time of day.
    std::int64_t Binary() const;
    static DateTime FromBinary(std::int64_t binary);

    // ISO 8601: "2024-01-05T18:00:00.0000000Z"; a local time ends with its offset, an unspecified one with nothing.
    // Also reads shorter forms, down to the date alone.
    std::string ToText() const;
    static bool FromText(const std::string& text, DateTime& time);

    friend constexpr DateTime operator+(DateTime time, TimeSpan span)
    {
        return DateTime((TimeSpan(time._ticks) + span).Ticks(), time._kind);
    }
    friend constexpr DateTime operator-(DateTime time, TimeSpan span)
    {
        return DateTime((TimeSpan(time._ticks) - span).Ticks(), time._kind);
    }
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return TimeSpan(a._ticks - b._ticks); }
    constexpr DateTime& operator+=(TimeSpan span) { return *this = *this + span; }
    constexpr DateTime& operator-=(TimeSpan span) { return *this = *this - span; }
    friend constexpr bool operator==(DateTime a, DateTime b) { return a._ticks == b._ticks; }
    friend constexpr auto operator<=>(DateTime a, DateTime b) { return a._ticks <=> b._ticks; }

  private:
    static constexpr std::int64_t MaxTicks = 3'652'059 * TimeSpan::TicksPerDay - 1;

    static constexpr std::int64_t Bounded(std::int64_t ticks)
    {
        return ticks < 0 ? 0 : ticks > MaxTicks ? MaxTicks : ticks;
    }

    std::int64_t _ticks = 0;
    TimeKind _kind = TimeKind::Unspecified;
};
