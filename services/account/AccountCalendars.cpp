// The player's login calendars: their records, and claims.
#include "KeltoNetworking/game/calendars_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/Mark.h"
#include "services/above/TutorialEvents.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include "services/rewards/LootReward.h"
#include "toolkit/screens/ScreenDirector.h"

using namespace gamemsg;

std::shared_ptr<const CalendarRewardRecord> AccountService::GetCalendarRewardData(const std::string& calendarId) const
{
    const auto found = _calendars.find(calendarId);
    return found == _calendars.end() ? nullptr : found->second;
}

void AccountService::StoreCalendars(const net::Records<CalendarRewardInfoT>& calendars)
{
    _calendars.clear();
    _activeCalendarIds.clear();
    for (const auto& info : calendars)
    {
        if (!info) continue;
        const bool isNew = !_calendars.contains(info->Id);
        _calendars[info->Id] = std::make_shared<CalendarRewardRecord>(CalendarRewardRecord::Convert(*info));
        if (info->CurrentlyActive && isNew) _activeCalendarIds.push_back(info->Id);
    }
    _lastCalendarRefresh = TimeService::UTCNow();
}

Task<> AccountService::UpdateCalendarRecords(bool force)
{
    const DateTime today = TimeService::UTCNow().Date();
    if (_lastCalendarRefresh == DateTime() || (!force && today <= _lastCalendarRefresh.Date())) co_return;
    _lastCalendarRefresh = today;
    co_await FetchCalendars();
}

Task<> AccountService::FetchCalendars()
{
    const auto reply = co_await The<net::ServerCommunicator>().GetCalendarRewardsRecords();
    StoreCalendars(reply->Calendars);
    std::vector<std::string> ids;
    for (const auto& calendar : reply->Calendars) ids.push_back(calendar->Id);
    CalendarRecordsUpdated::Fire(ids);
}

// Marks the days as claimed in the known records, until the server sends new ones.
void AccountService::RememberClaimed(const net::Records<CalendarDayT>& days)
{
    std::vector<std::string> ids;
    for (const auto& day : days)
    {
        const auto known = _calendars.find(day->CalendarId);
        if (known == _calendars.end()) continue;
        auto record = std::make_shared<CalendarRewardRecord>(*known->second);
        record->claimedDays.push_back(day->Day);
        known->second = std::move(record);
        ids.push_back(day->CalendarId);
    }
    if (!ids.empty()) CalendarRecordsUpdated::Fire(ids);
}

Task<AccountService::CalendarClaim> AccountService::ClaimCalendarRewardItem(std::string calendarId, int day)
{
    return ClaimCalendarRewardItems(
        {std::make_shared<CalendarDayT>(CalendarDayT{.CalendarId = calendarId, .Day = day})});
}

Task<AccountService::CalendarClaim> AccountService::ClaimCalendarRewardItems(net::Records<CalendarDayT> days)
{
    if (_claimingCalendarReward)
    {
        Logger::Info("A calendar reward was claimed while another one was processing. It was aborted.", Owner::Default);
        auto refused = std::make_shared<ClaimCalendarRewardResponseT>();
        refused->FailedClaims = days;
        co_return refused;
    }

    std::shared_ptr<ClaimCalendarRewardResponseT> reply;
    {
        const Mark claiming(_claimingCalendarReward);
        const auto circle = The<ScreenDirector>().ShowLoadingCircle();
        reply = co_await The<net::ServerCommunicator>().ClaimCalendarRewards(days);
    }
    for (const auto& day : reply->FailedClaims)
        Logger::Error("Calender Claim Reward Failed", Owner::Default,
                      {{"calendarId", day->CalendarId}, {"day", std::to_string(day->Day)}});
    RememberClaimed(reply->SuccessfulClaims);
    for (const LootReward& reward : LootReward::BuildFromServerRewards(reply->Rewards))
        CalendarRewardsClaimed::Fire(reward);
    TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::CalendarRewardReceived);
    FetchCalendars().Forget();
    co_return reply;
}
