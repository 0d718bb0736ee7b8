#pragma once
// Events of the player's account.
#include "ZorvikCore/Event.h"
#include <memory>
#include <string>
#include <vector>

struct LootReward;

namespace gamemsg
{
struct AccountDetailsT;
}

// Fired when the account is known: once for each login, and not again when the session is renewed.
struct AccountInitialized : Event<AccountInitialized>
{
};

// The player's name or picture has changed, or is known (again).
struct AccountDetailsUpdatedEvent
    : Event<AccountDetailsUpdatedEvent, const std::shared_ptr<const gamemsg::AccountDetailsT>&>
{
};

struct AccountLevelChanged : Event<AccountLevelChanged>
{
};

// Fired when the server has begun a new day, with new quests, offers and calendars.
struct DailyReset : Event<DailyReset>
{
};

struct CalendarRecordsUpdated : Event<CalendarRecordsUpdated, const std::vector<std::string>& /*calendar ids*/>
{
};

struct CalendarRewardsClaimed : Event<CalendarRewardsClaimed, const LootReward&>
{
};
