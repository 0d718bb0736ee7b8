#pragma once
// Login calendars: a reward for each day on which the player logs in.
//
//     for (const std::string& id : CalendarReward::GetActiveCalendarIds())
//         if (CalendarReward::ShouldShowCalendar(id)) ...
//
// All answers are computed from the account's records, without asking the server. AccountService claims the rewards.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Text.h"
#include <cstdint>
#include <string>
#include <vector>

namespace data
{
struct CalendarDataT;
struct CalendarRewardsDataT;
} // namespace data

namespace gamemsg
{
struct CalendarRewardInfoT;
}

struct CalendarRewardRecord
{
    int unlockedCount = 0; // days
    int progressCount = 0;
    int prevProgressCount = 0;    // before the last change
    std::vector<int> claimedDays; // counted from 1
    DateTime progressStartUtc;
    DateTime lastProgressChangeUtc;
    bool currentlyActive = false;

    static CalendarRewardRecord Convert(const gamemsg::CalendarRewardInfoT& info);
};

struct CalendarReward
{
    enum class RewardState : std::int32_t
    {
        Empty,
        NotYetClaimable,
        Claimable,
        PastClaimed,
        FutureClaimed // claimed ahead of the progress
    };

    static const std::vector<std::string>& GetActiveCalendarIds();
    static const data::CalendarDataT* GetCalendarData(std::string_view calendarId);
    // Returns the days of a calendar, in order.
    static const std::vector<data::CalendarRewardsDataT>* GetRewardRows(std::string_view calendarId);
    static int DaysInCalendar(std::string_view calendarId);
    static int GetCalendarMaxDays(std::string_view calendarId);

    static RewardState CalculateRewardState(const CalendarRewardRecord* record, const data::CalendarRewardsDataT& day);
    static bool HasClaimedCalendarDay(const std::string& calendarId, int numDays);
    static bool IsCalendarCompleted(const std::string& calendarId);
    static bool IsCalendarCompletedBeforeToday(const std::string& calendarId);
    static bool ShouldShowCalendar(const std::string& calendarId);
    static bool IsCalendarClaimable(const std::string& calendarId);
    static bool AreCalendarRewardsAvaialbe(const std::vector<std::string>& calendarIds);
    static bool IsTimespanCalendarThatOpenedToday(const std::string& calendarId);
};
