#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <string_view>

namespace
{
constexpr std::int64_t TicksPerSecond = TimeSpan::TicksPerSecond;
constexpr DateTime UnixEpoch(621'355'968'000'000'000, TimeKind::Utc);
constexpr DateTime FileTimeEpoch(504'911'232'000'000'000, TimeKind::Utc);

// The binary form: the two highest bits are the kind, the others the ticks.
constexpr std::uint64_t BinaryUtc = 1ull << 62;
constexpr std::uint64_t BinaryLocal = 1ull << 63;
constexpr std::uint64_t BinaryTicks = BinaryUtc - 1;

TimeSpan Span(double count, double ticksPerUnit)
{
    return TimeSpan(ToInteger<std::int64_t>(std::round(count * ticksPerUnit)));
}

// Returns how far local time is ahead of UTC, at a moment given in UTC.
TimeSpan ZoneOffset(DateTime utc)
{
    const std::time_t seconds = utc.UnixSeconds();
    std::tm local{};
    localtime_r(&seconds, &local);
    return TimeSpan(local.tm_gmtoff * TicksPerSecond);
}

// Returns how far the given local time is ahead of UTC.
TimeSpan OffsetOfLocal(DateTime local)
{
    const DateTime reading(local.Ticks(), TimeKind::Utc);
    const auto [lower, higher] = std::minmax(
        {ZoneOffset(reading - TimeSpan(TimeSpan::TicksPerDay)), ZoneOffset(reading + TimeSpan(TimeSpan::TicksPerDay))});
    const bool isSummerTime = ZoneOffset(reading - lower) != lower && ZoneOffset(reading - higher) == higher;
    return isSummerTime ? higher : lower;
}

std::chrono::year_month_day Calendar(DateTime time)
{
    const auto days = time.Ticks() / TimeSpan::TicksPerDay - UnixEpoch.Ticks() / TimeSpan::TicksPerDay;
    return std::chrono::sys_days(std::chrono::days(days));
}

// Parses a text from the front.
struct Reader
{
    std::string_view rest;

    bool Take(char c)
    {
        if (!rest.starts_with(c)) return false;
        rest.remove_prefix(1);
        return true;
    }

    bool Number(std::size_t fewestDigits, std::size_t mostDigits, std::int64_t& number)
    {
        std::size_t digits = 0;
        for (number = 0; digits < mostDigits && digits < rest.size() && rest[digits] >= '0' && rest[digits] <= '9';)
            number = number * 10 + (rest[digits++] - '0');
        rest.remove_prefix(digits);
        return digits >= fewestDigits;
    }

    bool Number(int& number)
    {
        std::int64_t read = 0;
        const bool isThere = Number(2, 2, read);
        number = static_cast<int>(read);
        return isThere;
    }

    // Reads a point and one to seven digits, if there is a point.
    bool Fraction(std::int64_t& ticks)
    {
        if (!Take('.')) return true;
        const std::size_t before = rest.size();
        if (!Number(1, 7, ticks)) return false;
        for (std::size_t digits = before - rest.size(); digits < 7; digits++) ticks *= 10;
        return true;
    }
};
} // namespace

TimeSpan TimeSpan::FromDays(double days)
{
    return Span(days, TicksPerDay);
}

TimeSpan TimeSpan::FromHours(double hours)
{
    return Span(hours, 3'600 * TicksPerSecond);
}

TimeSpan TimeSpan::FromMinutes(double minutes)
{
    return Span(minutes, 60 * TicksPerSecond);
}

TimeSpan TimeSpan::FromSeconds(double seconds)
{
    return Span(seconds, TicksPerSecond);
}

TimeSpan TimeSpan::FromMilliseconds(double milliseconds)
{
    return Span(milliseconds, 10'000);
}

std::string TimeSpan::ToText() const
{
    char text[40];
    int length = 0;
    if (_ticks < 0) text[length++] = '-';
    if (Days() != 0) length += std::snprintf(text + length, sizeof text - length, "%d.", std::abs(Days()));
    length += std::snprintf(text + length, sizeof text - length, "%02d:%02d:%02d", std::abs(Hours()),
                            std::abs(Minutes()), std::abs(Seconds()));
    if (const auto fraction = std::abs(_ticks % TicksPerSecond))
        length += std::snprintf(text + length, sizeof text - length, ".%07d", static_cast<int>(fraction));
    return {text, static_cast<std::size_t>(length)};
}

bool TimeSpan::FromText(const std::string& text, TimeSpan& span)
{
    Reader reader{text};
    const bool isNegative = reader.Take('-');
    std::int64_t days = 0;
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    std::int64_t fraction = 0;
    if (text.find('.') < text.find(':') && !(reader.Number(1, 8, days) && reader.Take('.'))) return false;
    if (!reader.Number(hours) || !reader.Take(':') || !reader.Number(minutes) || !reader.Take(':') ||
        !reader.Number(seconds) || !reader.Fraction(fraction) || !reader.rest.empty())
        return false;
    if (hours > 23 || minutes > 59 || seconds > 59) return false;
    const TimeSpan rest(((hours * 60 + minutes) * 60 + seconds) * TicksPerSecond + fraction);
    // Calculated as a negative number, since the minimum span has no positive counterpart.
    const TimeSpan negative = -FromDays(static_cast<double>(days)) - rest;
    span = isNegative ? negative : -negative;
    return true;
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, TimeKind kind) : _kind(kind)
{
    using namespace std::chrono;
    const auto of = std::chrono::year(std::clamp(year, 1, 9999)) / std::clamp(month, 1, 12);
    const int last = static_cast<int>(static_cast<unsigned>((of / std::chrono::last).day()));
    const auto days = sys_days(of / std::clamp(day, 1, last)).time_since_epoch().count();
    const std::int64_t seconds =
        (std::clamp(hour, 0, 23) * 60 + std::clamp(minute, 0, 59)) * 60 + std::clamp(second, 0, 59);
    _ticks = UnixEpoch._ticks + days * TimeSpan::TicksPerDay + seconds * TicksPerSecond;
}

DateTime DateTime::UtcNow()
{
    return DateTime(Clock::UtcTicks(), TimeKind::Utc);
}

DateTime DateTime::Now()
{
    return UtcNow().ToLocal();
}

bool DateTime::IsDate(int year, int month, int day)
{
    return year >= 1 && year <= 9999 && month >= 1 && day >= 1 && (std::chrono::year(year) / month / day).ok();
}

int DateTime::Year() const
{
    return static_cast<int>(Calendar(*this).year());
}

int DateTime::Month() const
{
    return static_cast<int>(static_cast<unsigned>(Calendar(*this).month()));
}

int DateTime::Day() const
{
    return static_cast<int>(static_cast<unsigned>(Calendar(*this).day()));
}

DateTime DateTime::AddMonths(int months) const
{
    const std::int64_t month = Year() * 12LL + Month() - 1 + months;
    if (month < 12) return DateTime(0, _kind);
    if (month >= 10'000 * 12) return DateTime(MaxTicks, _kind);
    return DateTime(static_cast<int>(month / 12), static_cast<int>(month % 12) + 1, Day(), 0, 0, 0, _kind) +
           TimeOfDay();
}

DateTime DateTime::ToUtc() const
{
    return _kind == TimeKind::Utc ? *this : DateTime((*this - OffsetOfLocal(*this))._ticks, TimeKind::Utc);
}

DateTime DateTime::ToLocal() const
{
    const DateTime utc(_ticks, TimeKind::Utc);
    return _kind == TimeKind::Local ? *this : DateTime((utc + ZoneOffset(utc))._ticks, TimeKind::Local);
}

std::int64_t DateTime::UnixSeconds() const
{
    return (ToUtc() - UnixEpoch).Ticks() / TicksPerSecond;
}

DateTime DateTime::FromUnixSeconds(std::int64_t seconds)
{
    constexpr std::int64_t allTime = MaxTicks / TicksPerSecond;
    return UnixEpoch + TimeSpan(std::clamp(seconds, -allTime, allTime) * TicksPerSecond);
}

std::int64_t DateTime::FileTime() const
{
    const DateTime utc = _kind == TimeKind::Local ? ToUtc() : *this;
    return std::max<std::int64_t>(0, (utc - FileTimeEpoch).Ticks());
}

DateTime DateTime::FromFileTime(std::int64_t fileTime)
{
    return FileTimeEpoch + TimeSpan(fileTime);
}

std::int64_t DateTime::Binary() const
{
    std::uint64_t binary = static_cast<std::uint64_t>(_ticks);
    if (_kind == TimeKind::Utc) binary |= BinaryUtc;
    if (_kind == TimeKind::Local) // stored in UTC, which may lie before year 1
        binary = (static_cast<std::uint64_t>(_ticks - OffsetOfLocal(*this).Ticks()) & BinaryTicks) | BinaryLocal;
    return static_cast<std::int64_t>(binary);
}

DateTime DateTime::FromBinary(std::int64_t binary)
{
    const auto bits = static_cast<std::uint64_t>(binary);
    auto ticks = static_cast<std::int64_t>(bits & BinaryTicks);
    if (!(bits & BinaryLocal)) return DateTime(ticks, bits & BinaryUtc ? TimeKind::Utc : TimeKind::Unspecified);
    if (ticks > static_cast<std::int64_t>(BinaryTicks) - TimeSpan::TicksPerDay) ticks -= BinaryUtc;
    return DateTime(ticks + ZoneOffset(DateTime(ticks, TimeKind::Utc)).Ticks(), TimeKind::Local);
}

std::string DateTime::ToText() const
{
    char text[40];
    int length = std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d.%07d", Year(), Month(), Day(), Hour(),
                               Minute(), Second(), static_cast<int>(_ticks % TicksPerSecond));
    if (_kind == TimeKind::Utc) text[length++] = 'Z';
    if (_kind == TimeKind::Local)
    {
        const auto minutes = static_cast<int>(OffsetOfLocal(*this).TotalMinutes());
        length += std::snprintf(text + length, sizeof text - length, "%c%02d:%02d", minutes < 0 ? '-' : '+',
                                std::abs(minutes) / 60, std::abs(minutes) % 60);
    }
    return {text, static_cast<std::size_t>(length)};
}

bool DateTime::FromText(const std::string& text, DateTime& time)
{
    Reader reader{text};
    std::int64_t year = 0;
    int month = 0;
    int day = 0;
    int hour = 0;
    int minute = 0;
    int second = 0;
    std::int64_t fraction = 0;
    if (!reader.Number(4, 4, year) || !reader.Take('-') || !reader.Number(month) || !reader.Take('-') ||
        !reader.Number(day) || !IsDate(static_cast<int>(year), month, day))
        return false;
    if (reader.Take('T') || reader.Take(' '))
    {
        if (!reader.Number(hour) || !reader.Take(':') || !reader.Number(minute)) return false;
        if (reader.Take(':') && !(reader.Number(second) && reader.Fraction(fraction))) return false;
        if (hour > 23 || minute > 59 || second > 59) return false;
    }
    const auto read = [&](TimeKind kind) {
        return DateTime(static_cast<int>(year), month, day, hour, minute, second, kind) + TimeSpan(fraction);
    };
    if (reader.rest.empty())
    {
        time = read(TimeKind::Unspecified);
        return true;
    }
    if (reader.rest == "Z")
    {
        time = read(TimeKind::Utc);
        return true;
    }
    const bool isBehind = reader.Take('-');
    int hours = 0;
    int minutes = 0;
    if ((!isBehind && !reader.Take('+')) || !reader.Number(hours) || !reader.Take(':') || !reader.Number(minutes) ||
        !reader.rest.empty())
        return false;
    const TimeSpan ahead((hours * 60 + minutes) * 60 * TicksPerSecond);
    time = (read(TimeKind::Utc) - (isBehind ? -ahead : ahead)).ToLocal();
    return true;
}
