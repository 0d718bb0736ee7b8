#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "services/Condition.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include "services/calendars/TimeSpanHelper.h"
#include <algorithm>

using Arguments = Condition::Arguments;
using Answer = std::optional<bool>;

static const Condition conditions[] = {
    {"is_a_calendar_claimable", 0,
     [](const Arguments&) -> Answer {
         return std::ranges::any_of(CalendarReward::GetActiveCalendarIds(), &CalendarReward::IsCalendarClaimable);
     }},
    {"has_claimed_calendar_day", 2,
     [](const Arguments& arguments) -> Answer {
         int days = 0;
         if (!StandardParser::ParseInt(arguments[1], days)) return {};
         return CalendarReward::HasClaimedCalendarDay(arguments[0], days);
     }},
    {"calendar_completed", 1,
     [](const Arguments& arguments) -> Answer { return CalendarReward::IsCalendarCompleted(arguments[0]); }},
    {"calendar_completed_before_today", 1,
     [](const Arguments& arguments) -> Answer { return CalendarReward::IsCalendarCompletedBeforeToday(arguments[0]); }},
    {"are_calendar_rewards_available", Condition::anyCount,
     [](const Arguments& arguments) -> Answer { return CalendarReward::AreCalendarRewardsAvaialbe(arguments); }},
    {"are_no_calendar_rewards_available", Condition::anyCount,
     [](const Arguments& arguments) -> Answer {
         return ServicesManager::Has<AccountService>() && !CalendarReward::AreCalendarRewardsAvaialbe(arguments);
     }},
    {"is_timespan_active", 1,
     [](const Arguments& arguments) -> Answer {
         return TimeSpanHelper::IsTimespanActive(std::string_view(arguments[0]));
     }},
    {"is_any_timespan_active", Condition::anyCount, [](const Arguments& arguments) -> Answer {
         if (arguments.empty())
         {
             Logger::Error("Validating condition argument count mismatch", Owner::Default,
                           {{"condition", "is_any_timespan_active"}, {"argsGiven", "0"}, {"argsExpected", ">= 1"}});
             return {};
         }
         return TimeSpanHelper::IsAnyTimespanActive(std::vector<Text>(arguments.begin(), arguments.end()));
     }}};
