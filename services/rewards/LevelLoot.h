#pragma once
// The loot that a level can give, or gave: merged, tagged and in display order.
//
//     const auto loot = co_await LevelLoot::GetLevelPotentialRewardsDisplayData(level);
//     for (const LootDisplayData& item : loot->GetAllCollapsedAndSorted(true)) ...
#include "ZorvikCore/Flow.h"
#include "services/rewards/LootReward.h"

namespace data
{
struct LevelDataT;
}

class LevelLootDisplayData
{
  public:
    // Real loot was granted. Other loot is only possible; what the player's stars have earned is tagged "obtained".
    LevelLootDisplayData(bool isRealLoot, int stars) : _isRealLoot(isRealLoot), _stars(stars) {}

    // `odds` are from 0 to 1, which is certain. Rewards with the same id and category are merged, except gear.
    void AddReward(const LootReward& reward, bool derivedFromOddsChain, float odds);

    std::vector<LootDisplayData> GetItemsFromCategory(LootReward::Category category) const;
    std::vector<LootDisplayData> GetAllCollapsedAndSorted(bool hideAccountXp) const;

  private:
    enum class AmountStyle
    {
        None, // the amount isn't shown
        Sum,
        Lowest
    };

    struct Entry
    {
        LootDisplayData item;
        LootReward::Category category;
        AmountStyle style;
        std::vector<int> amounts; // one for each source
        float odds = 0;           // of all sources together
        float priority = 0;       // the highest is shown first

        int GetDisplayAmount() const;
    };

    void AddSource(Entry& entry, int amount, float odds) const;
    void Tell(Entry& entry) const;
    void RemoveWorseEquipment(const LootReward& better);

    bool _isRealLoot;
    int _stars;
    std::vector<Entry> _entries;
};

// The loot of a level, by its row of SO_LevelData.
struct LevelLoot
{
    using Display = std::shared_ptr<const LevelLootDisplayData>;

    static Task<Display> GetLevelPotentialRewardsDisplayData(const data::LevelDataT* level);
    static Display GetLevelServerRewardsDisplayData(const LootRewards& realLoot); // after the battle
    static LootRewards GetAllRewardsFromLevel(const data::LevelDataT& level);
};
