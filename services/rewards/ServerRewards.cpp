#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "services/collectibles/NftService.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "services/rewards/LootReward.h"

using gamemsg::RewardType;

static LootReward::LootType TypeOfReward(const gamemsg::RewardT& reward)
{
    using enum LootReward::LootType;
    switch (reward.RewardType)
    {
    case RewardType::Hero: return Hero;
    case RewardType::LootTable: return LootTable;
    case RewardType::Tome: return Tome;
    case RewardType::NftTransaction: return LootReward::GetLootTypeForNftTransaction(reward.Id, reward.UniqueId);
    case RewardType::Treasury: return Treasury;
    case RewardType::Equipment: return Equipment;
    default: return Currency;
    }
}

LootReward LootReward::BuildFromServerReward(const gamemsg::RewardT& reward)
{
    const int category = static_cast<int>(reward.RewardCategory);
    const bool isKnown = category >= 1 && category <= static_cast<int>(Category::TimespanLimited);
    LootReward result(TypeOfReward(reward), isKnown ? static_cast<Category>(category) : Category::Other, reward.Id,
                      reward.Amount);
    result.uniqueId = reward.UniqueId;
    return result;
}

LootRewards LootReward::BuildFromServerRewards(const std::vector<std::shared_ptr<gamemsg::RewardT>>& rewards)
{
    LootRewards result;
    for (const auto& reward : rewards)
        if (reward) result.push_back(BuildFromServerReward(*reward));
    return result;
}

LootReward::LootType LootReward::GetLootTypeForNftTransaction(const std::string& id, const std::string& uniqueId)
{
    const auto* collectibles = ServicesManager::Get<NftService>();
    if ((collectibles && !collectibles->GetTome(uniqueId).empty()) || Row<SO_TomeData>(id)) return LootType::Tome;
    // An id that looks like a row's key can't be an owned hero's.
    const bool mayBeHero = !uniqueId.empty() && uniqueId.find('_') == std::string::npos;
    if ((mayBeHero && The<HeroService>().GetHero(HeroUniqueId(uniqueId))) || Row<SO_HeroData>(id))
        return LootType::Hero;
    if (The<EquipmentService>().GetEquipment(uniqueId) || Row<SO_EquipmentSets>(id.substr(0, id.find('-'))))
        return LootType::Equipment;
    return LootType::None;
}
