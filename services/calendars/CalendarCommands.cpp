// Developer commands for login calendars.
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include <algorithm>

static Task<DebugResult> SetCalendarProgress(std::string calendar, int progress)
{
    const auto& active = CalendarReward::GetActiveCalendarIds();
    if (std::ranges::find(active, calendar) == active.end())
        co_return DebugResult{false, Format("Invalid or inactive calendar ID '{0}'", calendar)};
    const auto reply = co_await The<net::ServerCommunicator>().DebugSetCalendarProgress(calendar, progress);
    co_await The<AccountService>().UpdateCalendarRecords(true);
    co_return DebugResult::Of(reply);
}

static const DebugCommand setProgress{
    "Set Calendar Progress", "Sets a calendar to specified progress\nFormat: calendar_week 3", &SetCalendarProgress};
