#include "services/calendars/TimeSpanHelper.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>
#include <array>

using data::TimespanDataT;

namespace
{
constexpr std::array days{"sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"};
constexpr int hoursOfWeek = 7 * 24;

void Report(std::string_view timespan, const char* error)
{
    Logger::Error("invalid timespan", Owner::Default, {{"timespan", std::string(timespan)}, {"error", error}});
}

// Splits "WHAT" or "WHAT-HOUR". More than 23 hours are logged as an error, but still accepted for a date.
bool SplitHour(std::string_view text, bool isDate, std::string& what, int& hour)
{
    const auto parts = Split(text, "-", EmptyParts::Keep);
    what = parts[0];
    hour = 0;
    const char* error = parts.size() > 2                                                 ? "too many parts"
                        : parts.size() == 2 && !StandardParser::ParseInt(parts[1], hour) ? "failed to parse hour"
                                                                                         : nullptr;
    if (!error && hour >= 0 && hour < 24) return true;
    Report(text, error ? error : "not a valid hour of the day");
    return !error && isDate && hour >= 0;
}

enum class Form
{
    Dates,
    Weekly,
    Mixed
};

Form FormOf(const TimespanDataT& row)
{
    const bool start = TimeSpanHelper::IsDayOfTheWeek(row.StartDate), end = TimeSpanHelper::IsDayOfTheWeek(row.EndDate);
    if (start == end) return start ? Form::Weekly : Form::Dates;
    Logger::Error("invalid timespan", Owner::Default,
                  {{"error", "mismatching day of the week type"}, {"start", row.StartDate}, {"end", row.EndDate}});
    return Form::Mixed;
}

// Returns the hours since Sunday, midnight; empty if the text is invalid.
std::optional<int> HourOfWeek(std::string_view text)
{
    int weekday = 0, hour = 0;
    if (!TimeSpanHelper::ParseDayOfTheWeek(text, weekday, hour)) return {};
    return weekday * 24 + hour;
}

DateTime NextHourOfWeek(int hour)
{
    return TimeSpanHelper::GetNextDayOfWeek(hour / 24, hour % 24);
}

bool IsWeeklyActive(const TimespanDataT& row, DateTime now, DateTime& next)
{
    next = now.Date() + TimeSpan::FromDays(1);
    const auto start = HourOfWeek(row.StartDate), end = HourOfWeek(row.EndDate);
    if (!start || !end) return false;
    next = std::min({next, NextHourOfWeek(*start), NextHourOfWeek(*end)});
    const int hour = now.DayOfWeek() * 24 + now.Hour();
    return *start <= *end ? *start <= hour && hour < *end : *start <= hour || hour < *end;
}

bool AreDatesActive(const TimespanDataT& row, DateTime now, DateTime& next)
{
    next = TimeSpanHelper::ParseDate(row.StartDate);
    if (next > now) return false;
    next = TimeSpanHelper::ParseDate(row.EndDate);
    if (next >= now) return true;
    next = DateTime::Max();
    return false;
}

template <class List>
bool IsAnyActive(const List& timespans, DateTime* nextRefresh)
{
    DateTime earliest = DateTime::Max();
    bool isActive = false;
    for (const auto& timespan : timespans)
    {
        DateTime next;
        isActive |= TimeSpanHelper::IsTimespanActive(timespan, &next);
        earliest = std::min(earliest, next);
    }
    if (nextRefresh) *nextRefresh = earliest;
    return isActive;
}

std::string KeyOf(const char* text, bool hasColor)
{
    return std::string(text) + (hasColor ? "" : "_no_color");
}
} // namespace

TimespanRow TimeSpanHelper::GetTimespanData(std::string_view timespanId)
{
    if (DynamicTimeSpanHelper::IsDynamicTimespan(timespanId))
        return DynamicTimeSpanHelper::ConvertDynamicTimespanData(timespanId);
    const TimespanDataT* row = !timespanId.empty() ? Row<SO_TimespanData>(timespanId) : nullptr;
    return TimespanRow(TimespanRow(), row); // doesn't own the row, which belongs to the game data
}

bool TimeSpanHelper::IsTimespanActive(std::string_view timespanId, DateTime* nextRefresh)
{
    return IsTimespanActive(GetTimespanData(timespanId), nextRefresh);
}

bool TimeSpanHelper::IsTimespanActive(const TimespanRow& row, DateTime* nextRefresh)
{
    DateTime next = DateTime::Max();
    bool isActive = false;
    if (const Form form = row ? FormOf(*row) : Form::Mixed; form != Form::Mixed)
        isActive = (form == Form::Weekly ? IsWeeklyActive : AreDatesActive)(*row, TimeService::UTCNow(), next);
    if (nextRefresh) *nextRefresh = next;
    return isActive;
}

bool TimeSpanHelper::IsAnyTimespanActive(const std::vector<Text>& timespanIds, DateTime* nextRefresh)
{
    return IsAnyActive(timespanIds, nextRefresh);
}

bool TimeSpanHelper::IsAnyTimespanActive(const std::vector<TimespanRow>& rows, DateTime* nextRefresh)
{
    return IsAnyActive(rows, nextRefresh);
}

TimespanRow TimeSpanHelper::GetCurrentActiveTimespan(const std::vector<Text>& timespanIds)
{
    for (const Text& id : timespanIds)
        if (auto row = GetTimespanData(id); IsTimespanActive(row)) return row;
    return nullptr;
}

TimespanRow TimeSpanHelper::TryGetCurrentOrNextActiveTimespan(const std::vector<Text>& timespanIds,
                                                              TimeSpan* untilItStarts)
{
    TimespanRow best = GetCurrentActiveTimespan(timespanIds);
    TimeSpan shortest = best ? TimeSpan() : TimeSpan::Max();
    if (!best)
        for (const Text& id : timespanIds)
        {
            auto row = GetTimespanData(id);
            const auto left = TryGetTimeUntilTimeSpanStarts(row);
            if (!left || *left > shortest) continue;
            best = std::move(row);
            shortest = *left;
        }
    if (untilItStarts) *untilItStarts = shortest;
    return best;
}

std::optional<TimeSpan> TimeSpanHelper::TryGetTimeUntilTimeSpanStarts(const TimespanRow& row)
{
    const Form form = row ? FormOf(*row) : Form::Mixed;
    if (form == Form::Mixed || IsTimespanActive(row) || NowIsPassedEndDate(row)) return {};
    if (form == Form::Dates) return ParseDate(row->StartDate) - TimeService::UTCNow();
    const auto start = HourOfWeek(row->StartDate);
    return start ? std::optional(NextHourOfWeek(*start) - TimeService::UTCNow()) : std::nullopt;
}

std::optional<TimeSpanHelper::TimeSpanDuration> TimeSpanHelper::TryGetNextTimeSpanDuration(const TimespanRow& row)
{
    const auto left = TryGetTimeUntilTimeSpanStarts(row);
    if (!left) return {};
    const DateTime start = TimeService::UTCNow() + *left;
    if (!IsDayOfTheWeek(row->EndDate)) return TimeSpanDuration{start, ParseDate(row->EndDate) - start};
    const auto first = HourOfWeek(row->StartDate), last = HourOfWeek(row->EndDate);
    if (!first || !last) return {};
    return TimeSpanDuration{start, TimeSpan::FromHours((*last - *first + hoursOfWeek) % hoursOfWeek)};
}

bool TimeSpanHelper::NowIsPassedEndDate(const TimespanRow& row)
{
    return row && !IsDayOfTheWeek(row->StartDate) && !IsDayOfTheWeek(row->EndDate) &&
           ParseDate(row->EndDate) < TimeService::UTCNow();
}

TimeSpan TimeSpanHelper::GetRemainingActiveTimeSpan(const TimespanRow& row)
{
    if (!IsTimespanActive(row)) return {};
    if (!IsDayOfTheWeek(row->EndDate)) return ParseDate(row->EndDate) - TimeService::UTCNow();
    return NextHourOfWeek(*HourOfWeek(row->EndDate)) - TimeService::UTCNow();
}

TimeSpan TimeSpanHelper::GetTimeRemainingInCurrentTimeSpan(const std::vector<TimespanRow>& rows)
{
    const auto active = std::ranges::find_if(rows, [](const TimespanRow& row) { return IsTimespanActive(row); });
    return active == rows.end() ? TimeSpan() : GetRemainingActiveTimeSpan(*active);
}

bool TimeSpanHelper::IsDayOfTheWeek(std::string_view text)
{
    return ToLower(text).find("day") != std::string::npos;
}

TimeSpan TimeSpanHelper::ParseOffset(std::string_view text, std::string_view separator)
{
    int parts[3] = {};
    std::size_t count = 0;
    for (const std::string& part : Split(text, separator, EmptyParts::Keep))
        if (count < 3) StandardParser::ParseInt(part, parts[count++]);
    return TimeSpan::FromDays(parts[0]) + TimeSpan::FromHours(parts[1]) + TimeSpan::FromMinutes(parts[2]);
}

DateTime TimeSpanHelper::ParseDate(std::string_view text)
{
    std::string date;
    int hour = 0;
    if (!SplitHour(text, true, date, hour)) return {};
    if (date.size() == 8 && std::ranges::all_of(date, [](char c) { return c >= '0' && c <= '9'; }))
    {
        const int number = std::stoi(date);
        const int year = number / 10'000, month = number / 100 % 100, day = number % 100;
        if (DateTime::IsDate(year, month, day))
            return DateTime(year, month, day, 0, 0, 0, TimeKind::Utc) + TimeSpan::FromHours(hour);
    }
    Report(text, "failed to parse yyyyMMdd");
    return {};
}

bool TimeSpanHelper::ParseDayOfTheWeek(std::string_view text, int& weekday, int& hour)
{
    weekday = 0;
    std::string day;
    if (SplitHour(text, false, day, hour))
    {
        const auto found = std::ranges::find(days, ToLower(day));
        weekday = static_cast<int>(found - days.begin());
        if (found != days.end()) return true;
        Report(text, "not a valid day of the week");
    }
    weekday = hour = 0;
    return false;
}

DateTime TimeSpanHelper::GetNextDayOfWeek(int weekday, int hour)
{
    const DateTime now = TimeService::UTCNow();
    const DateTime next =
        now.Date() + TimeSpan::FromDays((weekday - now.DayOfWeek() + 7) % 7) + TimeSpan::FromHours(hour);
    return next > now ? next : next + TimeSpan::FromDays(7);
}

std::string TimeSpanHelper::GetDayStringId(int weekday)
{
    return weekday >= 0 && weekday < 7 ? days[static_cast<std::size_t>(weekday)] : "";
}

std::string TimeSpanHelper::GetOpensStringId(int weekday)
{
    const std::string day = GetDayStringId(weekday);
    return day.empty() ? day : "opens_" + day;
}

std::string TimeSpanHelper::GetTimeSpanLeftText(TimeSpan left, bool hasColor)
{
    left = std::max(left, TimeSpan()); // never negative, though the new data may still be loading
    const char* text = left.Days() >= 1    ? "days_and_hours_left"
                       : left.Hours() >= 1 ? "hours_and_minutes_left"
                                           : "minutes_and_seconds_left";
    return Translate(KeyOf(text, hasColor), left);
}

std::string TimeSpanHelper::GetTimeFromNowUntilDateText(DateTime time, bool hasColor)
{
    const DateTime now = TimeService::UTCNow();
    if (time < now.AddMonths(12)) return GetTimeSpanLeftText(time - now, hasColor);
    int years = time.Year() - now.Year();
    if (time < now.AddMonths(12 * years)) years--;
    return Translate(KeyOf("years_and_days_left", hasColor), years, (time - now.AddMonths(12 * years)).Days());
}

namespace
{
void ReportDynamic(std::string_view timespanId, const char* error)
{
    Logger::Error("invalid dynamic timespan", Owner::Default,
                  {{"error", error}, {"timespanId", std::string(timespanId)}});
}

struct DynamicTimespan
{
    std::string base; // "dt_NAME"
    TimeSpan start, end;
    bool countsFromMidnight = false;
};

std::optional<DynamicTimespan> ParseDynamic(std::string_view timespanId)
{
    const auto parts = Split(timespanId, "+", EmptyParts::Keep);
    const auto isFlag = [&](std::size_t index) { return parts[index] == "d" || parts[index] == "m"; };
    const char* error = timespanId.empty() ? "timespan id is invalid"
                        : !DynamicTimeSpanHelper::IsDynamicTimespan(timespanId)
                            ? "timespan id is not a dynamic timespan"
                        : parts.size() < 2 ? "timespan id is too short"
                                           : nullptr;
    if (!error)
    {
        const bool hasStart = parts.size() > 2 && !isFlag(2);
        const std::string& end = parts[hasStart ? 2 : 1];
        if (!end.empty())
            return DynamicTimespan{.base = parts[0],
                                   .start = hasStart ? TimeSpanHelper::ParseOffset(parts[1], "-") : TimeSpan(),
                                   .end = TimeSpanHelper::ParseOffset(end, "-"),
                                   .countsFromMidnight = parts.size() > 3 && isFlag(3)
                                                             ? parts[3] == "d"
                                                             : parts.size() > 2 && parts[2] == "d"};
        error = "timespan id has no valid end offset";
    }
    ReportDynamic(timespanId, error);
    return {};
}
} // namespace

TimespanRow DynamicTimeSpanHelper::ConvertDynamicTimespanData(std::string_view timespanId)
{
    const auto timespan = ParseDynamic(timespanId);
    if (!timespan) return nullptr;
    const std::string* began = The<IPlayerTimespans>().GetDynamicTimespanData(timespan->base);
    if (!began || began->empty()) return nullptr; // the timespan hasn't begun yet
    std::int64_t fileTime = 0;
    if (!StandardParser::ParseLong(*began, fileTime))
    {
        Logger::Error("invalid dynamic timespan", Owner::Default,
                      {{"error", "could not parse dynamic timespan data"},
                       {"timespanId", timespan->base},
                       {"timespanData", *began}});
        return nullptr;
    }
    DateTime base = DateTime::FromFileTime(fileTime);
    if (timespan->countsFromMidnight) base = base.Date();
    return CreateTimespanData(base + timespan->start, base + timespan->end);
}

TimespanRow DynamicTimeSpanHelper::CreateTimespanData(DateTime start, DateTime end)
{
    auto row = std::make_shared<TimespanDataT>();
    row->StartDate = Format("{0:yyyyMMdd-HH}", start);
    row->EndDate = Format("{0:yyyyMMdd-HH}", end);
    return row;
}

TimeSpan DynamicTimeSpanHelper::GetEndOffset(std::string_view timespanId)
{
    const auto timespan = ParseDynamic(timespanId);
    return timespan ? timespan->end : TimeSpan();
}
