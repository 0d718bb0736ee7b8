#pragma once
// What has changed in the player's state, as the game server's replies tell it: in this order, and before whoever asked
// goes on. The services that keep the state hear these, and fire events of their own for everybody else.
//
// Records and lists are shared: listeners may keep the records, and see what earlier listeners changed in the lists.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Text.h"

namespace gamemsg
{
struct AccountDetailsT;
struct CampaignProgressT;
struct CurrencyPairT;
struct DynamicTimespanInfoT;
struct LevelRunInfoT;
struct QuestT;
struct TeamT;
} // namespace gamemsg

namespace net
{
template <class T>
using Records = std::vector<std::shared_ptr<T>>;

struct AccountDetailsUpdated : Event<AccountDetailsUpdated, const std::shared_ptr<gamemsg::AccountDetailsT>&>
{
};

struct CampaignProgressUpdated : Event<CampaignProgressUpdated, Records<gamemsg::CampaignProgressT>&>
{
};

struct CurrenciesUpdated : Event<CurrenciesUpdated, Records<gamemsg::CurrencyPairT>&>
{
};

struct TeamsUpdated : Event<TeamsUpdated, Records<gamemsg::TeamT>&>
{
};

struct QuestsUpdated : Event<QuestsUpdated, Records<gamemsg::QuestT>&>
{
};

struct QuestsReset : Event<QuestsReset, std::vector<Text>&>
{
};

struct QuestsCollected : Event<QuestsCollected, std::vector<Text>&>
{
};

struct TeamsRemoved : Event<TeamsRemoved, std::vector<Text>&>
{
};

struct SeenEntitiesUpdated : Event<SeenEntitiesUpdated, std::vector<Text>&>
{
};

struct LevelRunInfoUpdated : Event<LevelRunInfoUpdated, Records<gamemsg::LevelRunInfoT>&>
{
};

struct DynamicTimespansUpdated : Event<DynamicTimespansUpdated, Records<gamemsg::DynamicTimespanInfoT>&>
{
};

struct InventoryLevelUpdated : Event<InventoryLevelUpdated, int>
{
};

// Of levels: a hero that played in them is no longer owned.
struct AutoPlayLogsDeprecatedByHeroRemoval : Event<AutoPlayLogsDeprecatedByHeroRemoval, std::vector<Text>&>
{
};

// A reward is a collectible that is still on its way.
struct NewNftTransaction : Event<NewNftTransaction>
{
};
} // namespace net
