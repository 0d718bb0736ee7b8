#pragma once
// Says when things are open. Game data refer to time windows by ids of SO_TimespanData, or by ids that begin with
// "dt_": such windows begin at a different time for each player.
//
//     if (TimeSpanHelper::IsTimespanActive(offer->Timespan)) ...
//     DateTime next;                                       // when the answer may change
//     const bool isOpen = TimeSpanHelper::IsAnyTimespanActive(row.Timespans, &next);
//     label = TimeSpanHelper::GetTimeSpanLeftText(next - TimeService::UTCNow());
//
// Invalid windows are logged and count as closed, but an invalid start date counts as long past. All times are UTC.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Text.h"
#include <memory>
#include <optional>
#include <vector>

namespace data
{
struct TimespanDataT;
}

// A row of game data, or one that was made for this player.
using TimespanRow = std::shared_ptr<const data::TimespanDataT>;

// Knows when the "dt_" windows began for this player.
class IPlayerTimespans
{
  public:
    virtual ~IPlayerTimespans() = default;
    virtual const std::string* GetDynamicTimespanData(const std::string& timespanId) const = 0; // null until it begins
};

struct TimeSpanHelper
{
    static TimespanRow GetTimespanData(std::string_view timespanId); // null if unknown, or not yet made for this player

    static bool IsTimespanActive(std::string_view timespanId, DateTime* nextRefresh = nullptr);
    static bool IsTimespanActive(const TimespanRow& row, DateTime* nextRefresh = nullptr);
    // Returns false for an empty list. Many callers check for one first, since in their data it means "always".
    static bool IsAnyTimespanActive(const std::vector<Text>& timespanIds, DateTime* nextRefresh = nullptr);
    static bool IsAnyTimespanActive(const std::vector<TimespanRow>& rows, DateTime* nextRefresh = nullptr);

    static TimespanRow GetCurrentActiveTimespan(const std::vector<Text>& timespanIds);
    static TimespanRow TryGetCurrentOrNextActiveTimespan(const std::vector<Text>& timespanIds,
                                                         TimeSpan* untilItStarts = nullptr);

    // A timespan that is still to come, not a current one.
    struct TimeSpanDuration
    {
        DateTime startTime;
        TimeSpan duration;
        DateTime EndTime() const { return startTime + duration; }
    };
    static std::optional<TimeSpan> TryGetTimeUntilTimeSpanStarts(const TimespanRow& row);
    static std::optional<TimeSpanDuration> TryGetNextTimeSpanDuration(const TimespanRow& row);

    static bool NowIsPassedEndDate(const TimespanRow& row);
    static TimeSpan GetRemainingActiveTimeSpan(const TimespanRow& row); // zero if it isn't active
    static TimeSpan GetTimeRemainingInCurrentTimeSpan(const std::vector<TimespanRow>& rows);
    // Returns whether to show the time left: what is open for another ten years counts as always open.
    static bool HasEnd(TimeSpan left) { return left > TimeSpan() && left.TotalDays() < 3650; }

    // These parse the times in rows: "20240105-18" or "friday-18".
    static bool IsDayOfTheWeek(std::string_view text);
    static DateTime ParseDate(std::string_view text); // DateTime() if the text isn't a date
    static bool ParseDayOfTheWeek(std::string_view text, int& weekday, int& hour); // 0 is Sunday
    static DateTime GetNextDayOfWeek(int weekday, int hour);                       // later than now
    // Reads days, hours and minutes: "2-12-30". Parts that are missing at the end are 0.
    static TimeSpan ParseOffset(std::string_view text, std::string_view separator);

    // Return translation keys: "friday", and "opens_friday".
    static std::string GetDayStringId(int weekday);
    static std::string GetOpensStringId(int weekday);

    // Return a text like "2 days 3 hours left", with or without colours.
    static std::string GetTimeSpanLeftText(TimeSpan left, bool hasColor = true);
    static std::string GetTimeFromNowUntilDateText(DateTime time, bool hasColor = true);
};

// Reads the ids of windows that begin at a different time for each player: dt_NAME+START+END, with offsets from that
// time as days-hours-minutes. START may be missing. +d at the end counts from midnight of that day; +m doesn't.
struct DynamicTimeSpanHelper
{
    static bool IsDynamicTimespan(std::string_view timespanId) { return timespanId.starts_with("dt_"); }
    static TimespanRow ConvertDynamicTimespanData(std::string_view timespanId);
    static TimespanRow CreateTimespanData(DateTime start, DateTime end); // truncated to whole hours
    static TimeSpan GetEndOffset(std::string_view timespanId);
};
