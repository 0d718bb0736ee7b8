#pragma once
// When things are open. Game data name windows by the ids of SO_TimespanData, or by ids that begin with "dt_": such
// windows begin for each player at another time.
//
//     if (TimeSpanHelper::IsTimespanActive(offer->Timespan)) ...
//     DateTime next;                                       // when the answer may change
//     const bool isOpen = TimeSpanHelper::IsAnyTimespanActive(row.Timespans, &next);
//     label = TimeSpanHelper::GetTimeSpanLeftText(next - TimeService::UTCNow());
//
// A window that can't be read is closed, and the log says why. All times are UTC.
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

// Knows when the windows of "dt_" began for this player.
class IPlayerTimespans
{
  public:
    virtual ~IPlayerTimespans() = default;
    virtual const std::string* GetDynamicTimespanData(const std::string& timespanId) const = 0; // nothing before
};

struct TimeSpanHelper
{
    static TimespanRow GetTimespanData(std::string_view timespanId); // nothing if there is none, or it hasn't begun

    static bool IsTimespanActive(std::string_view timespanId, DateTime* nextRefresh = nullptr);
    static bool IsTimespanActive(const TimespanRow& row, DateTime* nextRefresh = nullptr);
    // An empty list has nothing that is active; many readers take it for "always".
    static bool IsAnyTimespanActive(const std::vector<Text>& timespanIds, DateTime* nextRefresh = nullptr);
    static bool IsAnyTimespanActive(const std::vector<TimespanRow>& rows, DateTime* nextRefresh = nullptr);

    static TimespanRow GetCurrentActiveTimespan(const std::vector<Text>& timespanIds);
    static TimespanRow TryGetCurrentOrNextActiveTimespan(const std::vector<Text>& timespanIds,
                                                         TimeSpan* untilItStarts = nullptr);

    // A timespan that will come, not one that is there.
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
    // Whether to show how much is left: what is open for ten more years is always open.
    static bool HasEnd(TimeSpan left) { return left > TimeSpan() && left.TotalDays() < 3650; }

    // The texts of rows: "20240105-18" or "friday-18".
    static bool IsDayOfTheWeek(std::string_view text);
    static DateTime ParseDate(std::string_view text); // the first moment there is, if the text is no date
    static bool ParseDayOfTheWeek(std::string_view text, int& weekday, int& hour); // 0 is Sunday
    static DateTime GetNextDayOfWeek(int weekday, int hour);                       // later than now
    // "2-12-30" is two days, twelve hours and a half; what is missing at the end is 0.
    static TimeSpan ParseOffset(std::string_view text, std::string_view separator);

    // Keys of texts: "friday", and "opens_friday".
    static std::string GetDayStringId(int weekday);
    static std::string GetOpensStringId(int weekday);

    // "2 days 3 hours left", with colours or without.
    static std::string GetTimeSpanLeftText(TimeSpan left, bool hasColor = true);
    static std::string GetTimeFromNowUntilDateText(DateTime time, bool hasColor = true);
};

// dt_NAME+START+END, with the offsets as days-hours-minutes from when it began for the player; at the end +d to count
// from that midnight. Without START: dt_NAME+END+d or +m.
struct DynamicTimeSpanHelper
{
    static bool IsDynamicTimespan(std::string_view timespanId) { return timespanId.starts_with("dt_"); }
    static TimespanRow ConvertDynamicTimespanData(std::string_view timespanId);
    static TimespanRow CreateTimespanData(DateTime start, DateTime end); // in whole hours
    static TimeSpan GetEndOffset(std::string_view timespanId);
};
