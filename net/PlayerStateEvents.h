#pragma once
// What has changed in the player's state. The first part is told by the game server's replies, in this order and
// before whoever asked goes on; the second by the services that keep the state.
//
// Records and lists are shared: listeners may keep the records, and see what earlier listeners changed in the lists.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Text.h"

class HeroUniqueId;
struct EquipmentInstance;
struct HeroInstance;

namespace gamemsg
{
struct AccountDetailsT;
struct CampaignProgressT;
struct CurrencyPairT;
struct DynamicTimespanInfoT;
struct LevelRunInfoT;
struct QuestT;
struct RewardT;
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

// From the collectible service.
struct NftTransactionFinished : Event<NftTransactionFinished, bool, const std::string&>
{
};

struct NftsUpdated : Event<NftsUpdated>
{
};

struct NftLockChanged : Event<NftLockChanged, const std::string&, bool>
{
};

// Heroes, from their service or the collectible service.
struct HeroUpdated : Event<HeroUpdated, const std::shared_ptr<const HeroInstance>&>
{
};

struct HeroesRemoved : Event<HeroesRemoved, const std::vector<HeroUniqueId>&>
{
};

struct HeroesRefreshed : Event<HeroesRefreshed>
{
};

// Equipment, by its id, and who wears it.
struct EquipmentEquipped : Event<EquipmentEquipped, const std::string&, const HeroUniqueId&>
{
};

struct EquipmentUnequipped : Event<EquipmentUnequipped, const std::string&, const HeroUniqueId&>
{
};

struct EquipmentUpdated : Event<EquipmentUpdated, const std::shared_ptr<const EquipmentInstance>&>
{
};

struct EquipmentRemoved : Event<EquipmentRemoved, const std::string&>
{
};

struct EquipmentRefreshed : Event<EquipmentRefreshed>
{
};

// Quests, from their service.
struct QuestRewardsReceived : Event<QuestRewardsReceived, const std::vector<Text>&, const Records<gamemsg::RewardT>&>
{
};

struct QuestsRefreshed : Event<QuestsRefreshed>
{
};
} // namespace net
