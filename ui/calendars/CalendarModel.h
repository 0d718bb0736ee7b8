#pragma once
// The data of a login calendar, as screens show it. It is rebuilt on every change.
#include "ZorvikCore/Flow.h"
#include "services/rewards/LootReward.h"
#include "ui/heroes/HeroRecords.h"
#include <memory>
#include <string>
#include <vector>

struct RewardModel;

namespace calendars
{
enum class CalendarDayState
{
    Empty, // the player has no record of the calendar
    NotYetClaimable,
    Claimable,
    Claimed
};

struct CalendarDayModel
{
    std::string CalendarId;
    int Day = 0; // from 1
    CalendarDayState State{};
    bool IsFinalDayOfCalendar = false;
    std::shared_ptr<RewardModel> Reward;
    std::string RewardsDescription; // a text key
};

using CalendarDay = std::shared_ptr<CalendarDayModel>;
using CalendarDays = std::vector<CalendarDay>;

struct CalendarModel
{
    std::string Id;
    CalendarDays Days;

    CalendarDays Claimable() const;

    static std::shared_ptr<CalendarModel> Make(const std::string& calendarId);
};

using Calendar = std::shared_ptr<CalendarModel>;

// Returns the ability and the talents of a reward that is a hero; empty for other rewards.
heroes::HeroSkillRecords SkillsOf(const RewardModel* reward);

// Claims the days and returns their rewards; empty if the server refuses, or while another claim is running.
Task<LootRewards> ClaimDays(CalendarDays days);

// Stores on this device when something was last shown. A day begins at midnight by the account's clock.
struct LastSeen
{
    static bool WasToday(const std::string& key);
    static void Remember(const std::string& key);
};
} // namespace calendars
