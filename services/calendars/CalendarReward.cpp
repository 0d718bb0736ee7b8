#include "services/calendars/CalendarReward.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "KeltoNetworking/game/accountrecords_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "services/account/AccountService.h"
#include "services/calendars/TimeSpanHelper.h"
#include <algorithm>

static DateTime ReadFileTime(const Text& text)
{
    std::int64_t fileTime = 0;
    return StandardParser::ParseLong(text, fileTime) ? DateTime::FromFileTime(fileTime) : DateTime();
}

CalendarRewardRecord CalendarRewardRecord::Convert(const gamemsg::CalendarRewardInfoT& info)
{
    return {.unlockedCount = info.Unlocked,
            .progressCount = info.Progress,
            .prevProgressCount = info.PrevProgress,
            .claimedDays = info.Claimed,
            .progressStartUtc = ReadFileTime(info.ProgressStartUtc),
            .lastProgressChangeUtc = ReadFileTime(info.LastProgressChangeUtc),
            .currentlyActive = info.CurrentlyActive};
}

const std::vector<std::string>& CalendarReward::GetActiveCalendarIds()
{
    static const std::vector<std::string> none;
    return The<AccountService>().GetActiveCalendarIds();
}

static std::shared_ptr<const CalendarRewardRecord> GetRecord(const std::string& calendarId)
{
    return The<AccountService>().GetCalendarRewardData(calendarId);
}

const data::CalendarDataT* CalendarReward::GetCalendarData(std::string_view calendarId)
{
    return The<AbGameDataService>().GetItem<SO_CalendarData>(calendarId);
}

const std::vector<data::CalendarRewardsDataT>* CalendarReward::GetRewardRows(std::string_view calendarId)
{
    const auto* calendar = GetCalendarData(calendarId);
    return calendar ? Row<SO_CalendarRewardsData>(calendar->CalendarRewardSetId) : nullptr;
}

int CalendarReward::DaysInCalendar(std::string_view calendarId)
{
    if (const auto* rows = GetRewardRows(calendarId); rows && !rows->empty()) return static_cast<int>(rows->size());
    if (GetCalendarData(calendarId))
        Logger::Warning("DaysInCalendar: Invalid Calendar Id", Owner::Default,
                        {{"calendar id", std::string(calendarId)}}, ReportingMethod::LocalOnly);
    return 0;
}

int CalendarReward::GetCalendarMaxDays(std::string_view calendarId)
{
    int last = 0;
    if (const auto* rows = GetRewardRows(calendarId))
        for (const auto& row : *rows) last = std::max(last, row.Day);
    return last;
}

CalendarReward::RewardState CalendarReward::CalculateRewardState(const CalendarRewardRecord* record,
                                                                 const data::CalendarRewardsDataT& day)
{
    if (!record) return RewardState::Empty;
    if (record->unlockedCount < day.Day) return RewardState::NotYetClaimable;
    if (std::ranges::find(record->claimedDays, day.Day) == record->claimedDays.end()) return RewardState::Claimable;
    return record->progressCount < day.Day ? RewardState::FutureClaimed : RewardState::PastClaimed;
}

bool CalendarReward::HasClaimedCalendarDay(const std::string& calendarId, int numDays)
{
    const auto record = GetRecord(calendarId);
    return record && static_cast<int>(record->claimedDays.size()) >= numDays;
}

bool CalendarReward::IsCalendarCompleted(const std::string& calendarId)
{
    return HasClaimedCalendarDay(calendarId, DaysInCalendar(calendarId));
}

bool CalendarReward::IsCalendarCompletedBeforeToday(const std::string& calendarId)
{
    return IsCalendarCompleted(calendarId) &&
           GetRecord(calendarId)->lastProgressChangeUtc.Date() < TimeService::UTCNow().Date();
}

bool CalendarReward::ShouldShowCalendar(const std::string& calendarId)
{
    const auto& active = GetActiveCalendarIds();
    return std::ranges::find(active, calendarId) != active.end() && !IsCalendarCompletedBeforeToday(calendarId);
}

bool CalendarReward::IsCalendarClaimable(const std::string& calendarId)
{
    const auto record = GetRecord(calendarId);
    const auto* rows = record ? GetRewardRows(calendarId) : nullptr;
    return rows && std::ranges::any_of(*rows, [&](const auto& row) {
               return CalculateRewardState(record.get(), row) == RewardState::Claimable;
           });
}

bool CalendarReward::AreCalendarRewardsAvaialbe(const std::vector<std::string>& calendarIds)
{
    return std::ranges::any_of(GetActiveCalendarIds(), [&](const std::string& id) {
        return std::ranges::find(calendarIds, id) != calendarIds.end() && IsCalendarClaimable(id);
    });
}

bool CalendarReward::IsTimespanCalendarThatOpenedToday(const std::string& calendarId)
{
    const auto* calendar = GetCalendarData(calendarId);
    const auto timespan = calendar ? TimeSpanHelper::GetTimespanData(calendar->TimespanId) : nullptr;
    return TimeSpanHelper::IsTimespanActive(timespan) &&
           TimeService::UTCNow() - TimeSpanHelper::ParseDate(timespan->StartDate) < TimeSpan::FromDays(1);
}
