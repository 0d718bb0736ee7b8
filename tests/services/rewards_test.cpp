#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "services/campaigns/Level.h"
#include "services/rewards/LevelLoot.h"
#include "services/rewards/LootTable.h"
#include "tests/support/SampleGameTest.h"

using LootType = LootReward::LootType;
using Category = LootReward::Category;

namespace
{
struct RewardsShown : SampleGame
{
    // Returns the items as "id xAMOUNT (tag)", in the order in which they are shown.
    static std::string Tell(const std::vector<LootDisplayData>& items)
    {
        std::string text;
        for (const LootDisplayData& item : items)
        {
            text += item.GetLootId();
            if (item.ShouldShowAmount()) text += " x" + std::to_string(item.GetTotalAmount());
            text += " (" + item.GetTag() + "), ";
        }
        return text;
    }
};

data::LootTableDataT Row(int priority, int weight)
{
    data::LootTableDataT row;
    row.Priority = priority;
    row.Weighting = weight;
    return row;
}
} // namespace

TEST_F(RewardsShown, AreWhatALevelMayBring)
{
    const data::LevelDataT first{
        .Id = "level_1_1",
        .FirstClearRewards = {"currency hard_currency 5", "currency xp_currency 25", "tome meta_tutorial_1_currency"},
        .ThreeStarRewards = {"currency hard_currency 5"},
        .RegularRewards = {"currency soft_currency 100", "currency account_xp_currency 10"}};
    const auto loot = Finish(LevelLoot::GetLevelPotentialRewardsDisplayData(&first));
    EXPECT_EQ(Tell(loot->GetItemsFromCategory(Category::FirstClear)),
              "meta_tutorial_1_currency (First win), hard_currency x5 (First win), xp_currency x25 (First win), ");
    EXPECT_EQ(Tell(loot->GetItemsFromCategory(Category::ThreeStar)), "hard_currency x5 (3 stars), ");
    EXPECT_EQ(loot->GetAllCollapsedAndSorted(true).size() + 1, loot->GetAllCollapsedAndSorted(false).size());
    EXPECT_EQ(LevelLoot::GetAllRewardsFromLevel(first).size(), 6u);

    const data::LevelDataT hard{.Id = "level_1_1_hard",
                                .FirstClearRewards = {"currency hard_currency 10"},
                                .ThreeStarRewards = {"currency hard_currency 5"},
                                .RegularRewards = {"currency soft_currency 300", "currency account_xp_currency 16",
                                                   "loottable shards", "loottable shards", "loottable shards"}};
    EXPECT_EQ(Tell(Finish(LevelLoot::GetLevelPotentialRewardsDisplayData(&hard))->GetAllCollapsedAndSorted(true)),
              "hard_currency x10 (First win), hard_currency x5 (3 stars), soft_currency x300 (Always), "
              "fire_shard (Often), water_shard (Often), nature_shard (Often), light_shard (Often), "
              "dark_shard (Often), ");
    const data::LevelDataT forge{.Id = "equip_dungeon_forge_1",
                                 .RegularRewards = {"currency equip_xp_currency 30",
                                                    "currency equipment_slot_currency 1", "loottable forge_gear"}};
    EXPECT_EQ(Tell(Finish(LevelLoot::GetLevelPotentialRewardsDisplayData(&forge))->GetAllCollapsedAndSorted(true)),
              "equip_xp_currency x30 (Always), equipment_slot_currency x1 (Always), gear_vigor (Sometimes), "
              "gear_ember (Sometimes), gear_wind (Sometimes), ");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(RewardsShown, AreMergedTaggedAndSorted)
{
    LevelLootDisplayData potential(false, 1); // the player has one star
    potential.AddReward({LootType::Currency, Category::Regular, "gold", 50}, false, 1);
    potential.AddReward({LootType::Currency, Category::Regular, "gold", 50}, true, 0.25f);
    potential.AddReward({LootType::Currency, Category::Regular, "gems", 5}, true, 0.1f);
    potential.AddReward({LootType::Hero, Category::Regular, "hero", 1}, true, 0.05f);
    potential.AddReward({LootType::Currency, Category::FirstClear, "gold", 10}, false, 1);
    potential.AddReward({LootType::Currency, Category::ThreeStar, "gold", 10}, false, 1);
    EXPECT_EQ(Tell(potential.GetAllCollapsedAndSorted(true)),
              "hero (Very seldom), gold x10 (Yours), gold x10 (3 stars), gold x100 (Always), gems (Seldom), ");

    // Only the best gear is shown.
    for (const char* id : {"w-3-x-s", "w-2-x-s", "w-4-x-s"})
        potential.AddReward({LootType::Equipment, Category::Extra, id, 1}, true, 0.5f);
    EXPECT_EQ(Tell(potential.GetItemsFromCategory(Category::Extra)), "w-4-x-s (Often), ");

    const auto real = LevelLoot::GetLevelServerRewardsDisplayData({{LootType::Currency, Category::Regular, "gold", 7}});
    EXPECT_EQ(Tell(real->GetAllCollapsedAndSorted(true)), "gold x7 (), ");
}

TEST_F(RewardsShown, KnowTheOddsOfTables)
{
    const auto odds = [](const LootTable::Rows& rows) {
        std::vector<float> all;
        for (const auto& chance : LootTable::ComputeOddsForEachLootTableItem(rows)) all.push_back(chance.odds);
        return all;
    };
    EXPECT_EQ(odds({Row(2, 5), Row(1, 3), Row(1, 1)}), (std::vector{0.75f, 0.25f}));
    EXPECT_EQ(odds({Row(0, 0), Row(0, 0)}), std::vector<float>());
    LootTable::Rows rows{Row(1, 1), Row(2, 3), Row(2, 1)};
    rows[0].Conditionals = "min_account_level 50";
    EXPECT_EQ(odds(rows), (std::vector{0.75f, 0.25f}));
    rows[1].WeightBonusFormula = "{0} * 8";
    rows[1].WeightBonusParameters = {"get_account_level and more"};
    EXPECT_EQ(odds(rows), (std::vector{11.0f / 12, 1.0f / 12}));

    EXPECT_EQ(LootTable::GetDisplayFieldValues("small_chest")->titleStringId, "loot_small_chest");
    EXPECT_EQ(LootTable::GetDisplayFieldValues("recruits_rgb_1")->spriteAddress, "icon-small_chest"); // has none itself
}

TEST_F(RewardsShown, OfTheServerAreKnownByWhatTheyBecome)
{
    using gamemsg::RewardType;
    const auto typeOf = [](RewardType type, const char* id, const Text& uniqueId = {}) {
        return LootReward::BuildFromServerReward({.RewardType = type, .Id = id, .UniqueId = uniqueId}).Type;
    };
    EXPECT_EQ(typeOf(RewardType::Trait, "x"), LootType::Currency);
    EXPECT_EQ(typeOf(RewardType::NftTransaction, "summoning_tome"), LootType::Tome);
    EXPECT_EQ(typeOf(RewardType::NftTransaction, "hero_ember_mage"), LootType::Hero);
    EXPECT_EQ(typeOf(RewardType::NftTransaction, "x", "1"), LootType::Hero); // the player's own
    EXPECT_EQ(typeOf(RewardType::NftTransaction, "x", "hero_ember_mage"), LootType::None);
}
