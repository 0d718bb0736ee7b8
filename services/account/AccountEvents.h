#pragma once
// What happens to the player's account, for whoever shows or depends on it.
#include "ZorvikCore/Event.h"
#include <memory>
#include <string>
#include <vector>

struct LootReward;

namespace gamemsg
{
struct AccountDetailsT;
}

// The account is known. Once for each login, and not again when the session is renewed.
struct AccountInitialized : Event<AccountInitialized>
{
};

// The player's name or his picture has changed.
struct AccountDetailsUpdatedEvent
    : Event<AccountDetailsUpdatedEvent, const std::shared_ptr<const gamemsg::AccountDetailsT>&>
{
};

struct AccountLevelChanged : Event<AccountLevelChanged>
{
};

// The server has begun another day: quests, offers and calendars are there anew.
struct DailyReset : Event<DailyReset>
{
};

struct CalendarRecordsUpdated : Event<CalendarRecordsUpdated, const std::vector<std::string>& /*calendar ids*/>
{
};

struct CalendarRewardsClaimed : Event<CalendarRewardsClaimed, const LootReward&>
{
};
