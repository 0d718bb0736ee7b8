#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/above/ITutorials.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleGameTest.h"
#include "tests/support/Tutorials.h"

using namespace gamemsg;

namespace
{
struct World : SampleGame
{
    WorldService& world = The<WorldService>();

    const std::vector<std::string> firstChapter = Level::GetLevelIds("chapter_1_normal");

    std::vector<int> StarsOf(std::vector<std::string> levels)
    {
        std::vector<int> stars;
        for (const auto& info : Finish(world.GetLevelRunInfo(levels))) stars.push_back(info.GetStars());
        return stars;
    }
};
} // namespace

TEST_F(World, WonLevelsOpenTheNext)
{
    EXPECT_TRUE(world.IsLevelUnlocked("level_1_1"));
    EXPECT_FALSE(world.IsLevelUnlocked("level_1_2"));
    EXPECT_TRUE(Level::IsDungeonLocked());

    EXPECT_FALSE(Win("level_1_1", 3)->Rewards.empty());
    const Amounts won = FirstVictory(*Level::GetLevelData("level_1_1"));
    for (const char* currency : {"soft_currency", "hard_currency"})
        EXPECT_EQ(The<WalletService>().GetCurrency(currency), won.at(currency));
    EXPECT_TRUE(world.IsLevelCompleted("level_1_1"));
    EXPECT_TRUE(world.IsLevelUnlocked("level_1_2"));
    EXPECT_EQ(Level::GetHighestUnlockedCampaignLevel().levelId, "level_1_2");
    EXPECT_EQ(*WorldService::GetLastLevelPlayed(), "level_1_1");

    Win("level_1_2", 2);
    Win("level_1_3", 3);
    EXPECT_FALSE(world.IsCampaignUnlocked("chapter_2_normal"));
    const int levels = static_cast<int>(firstChapter.size());
    for (int i = 3; i < levels; i++) Win(firstChapter[static_cast<std::size_t>(i)], 1);
    EXPECT_EQ(StarsOf({"level_1_2", "level_1_1", "level_2_1"}), (std::vector{2, 3, 0})); // in the order of the request
    EXPECT_EQ(Finish(world.GetStarsForCampaign("chapter_1_normal")), 8 + levels - 3);
    EXPECT_EQ(world.GetMaxStarsForCampaign("chapter_1_normal"), 3 * levels);
    EXPECT_TRUE(world.IsCampaignCompleted("chapter_1_normal"));
    EXPECT_TRUE(world.IsCampaignAvailable("chapter_2_normal"));
    EXPECT_FALSE(Level::IsDungeonLocked());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(World, StarsBringRewardsOneGroupAfterTheOther)
{
    const auto activeGroup = [&] { return world.GetActiveStarRewardsGroup(data::LevelCategory::Story, {}); };
    EXPECT_EQ(activeGroup(), "stars_normal_1");
    using enum ClaimChapterStarRewardsResult;
    EXPECT_EQ(Finish(world.ClaimStarReward("stars_normal_3"))->Result, ErrorInsufficentStars);
    EXPECT_FALSE(world.IsStarRewardClaimed("stars_normal_3"));

    for (const char* level : {"level_1_1", "level_1_2", "level_1_3", "level_1_4"}) Win(level, 3);
    for (const char* reward : {"stars_normal_3", "stars_normal_6", "stars_normal_9"})
        EXPECT_EQ(Finish(world.ClaimStarReward(reward))->Result, Success);
    EXPECT_TRUE(world.IsStarRewardClaimed("stars_normal_9"));
    EXPECT_EQ(activeGroup(), "stars_normal_1");
    EXPECT_EQ(Finish(world.ClaimStarReward("stars_normal_12"))->Result, Success);
    EXPECT_EQ(activeGroup(), "stars_normal_2");
    EXPECT_EQ(world.GetActiveStarRewardsGroup(data::LevelCategory::Story, data::Difficulty::Hard), "stars_hard_1");
}

TEST_F(World, RunRecordsAreFetchedOnceForAll)
{
    // Two requests come at the same time, a third later.
    auto first = world.GetLevelRunInfo({"level_2_1", "level_2_2"});
    auto second = world.GetLevelRunInfo({"level_2_2", "level_2_1"});
    EXPECT_EQ(Finish(first).size(), 2u);
    EXPECT_EQ(Finish(second).size(), 2u);
    const auto third = world.GetLevelRunInfo({"level_2_1"});
    EXPECT_TRUE(third.IsDone());
    EXPECT_EQ(third.Get()[0].GetBestPlayDuration(), TimeSpan::FromSeconds(-1));
}

TEST_F(World, DungeonsKeepTheirDaysButForNewPlayers)
{
    auto& server = The<net::ServerCommunicator>();
    const auto isAvailable = [&] { return world.IsCampaignAvailable("dungeon_gold"); };
    EXPECT_FALSE(isAvailable());
    Finish(server.DebugSetCampaignProgress("chapter_1_normal", 4));
    Finish(server.DebugSetCampaignProgress("chapter_2_normal", 4));
    EXPECT_TRUE(isAvailable()); // whatever day it is

    const int tuesday = (9 - TimeService::UTCNow().DayOfWeek()) % 7 + 7;
    Finish(server.DebugSetTimeOffset(tuesday, 0, 0));
    EXPECT_FALSE(isAvailable());
    EXPECT_TRUE(world.IsCampaignUnlocked("dungeon_gold"));
    EXPECT_EQ(Finish(world.BuyDungeonPass("dungeon_gold")), BuyDungeonPassResult::ErrorInsufficentCurrency);
    const auto price = AmountsIn(Row<SO_CampaignData>("dungeon_gold")->UnlockCost);
    Finish(server.DebugGiveCurrency("hard_currency", price.at("hard_currency")));
    EXPECT_EQ(Finish(world.BuyDungeonPass("dungeon_gold")), BuyDungeonPassResult::Success);
    EXPECT_TRUE(isAvailable());
    EXPECT_GT(world.GetDungeonPassExpireTime("dungeon_gold"), TimeService::UTCNow());
    Finish(server.DebugSetTimeOffset(tuesday + 7, 0, 0));
    EXPECT_FALSE(isAvailable());
    Finish(server.DebugSetTimeOffset(tuesday + 8, 0, 0)); // open to everybody
    EXPECT_EQ(Finish(world.BuyDungeonPass("dungeon_gold")), BuyDungeonPassResult::ErrorPassAlreadyActive);
    Finish(server.DebugSetTimeOffset(tuesday + 7, 0, 0));
    world.SetIgnoresSchedules(true);
    EXPECT_TRUE(isAvailable());
}

TEST_F(World, LevelsShowTheirNameAndRules)
{
    data::LevelDataT level = *Level::GetLevelData("level_1_2");
    EXPECT_EQ(Level::GetLevelNumberAndTitle(level).substr(0, 5), "1-2  ");
    level.Cost = "energy 7";
    EXPECT_EQ(Level::ReplaceEnergyTextVariables("{{energy_sprite}}{{energy_cost}}!", &level), "<sprite name=energy>7!");
    EXPECT_EQ(Level::ReplaceEnergyTextVariables("{{energy_sprite}}{{energy_cost}}!", nullptr), "!");
    EXPECT_EQ(Level::GetDifficultyTag(*Level::GetLevelData("level_1_2_hard"))->text, "Hard");
    EXPECT_FALSE(Level::GetDifficultyTag(*Level::GetLevelData("dungeon_gold_1")));
    EXPECT_EQ(Level::GetNextLevel(level)->Id, "level_1_3");
    EXPECT_FALSE(Level::GetNextLevel(*Level::GetLevelData(firstChapter.back())));

    // Heroes are only prescribed where a tutorial explains them.
    level.LevelRestrictions = {"AllowedHeroes hero_a hero_b", "requiredherofamilies family_a"};
    EXPECT_TRUE(LevelRestrictions::IsHeroAllowed(level, "hero_c"));
    EXPECT_EQ(LevelRestrictions::GetRequiredHeroFamilies(level), LevelRestrictions::Ids{"family_a"});
    TutorialsEverywhere tutorials;
    ServicesManager::Share<ITutorials>(&tutorials);
    EXPECT_FALSE(LevelRestrictions::IsHeroAllowed(level, "hero_c"));
    EXPECT_TRUE(LevelRestrictions::IsHeroAllowed(level, "hero_a"));
}

TEST_F(World, TheNextLevelSkipsHiddenOnes)
{
    const std::pair<const char*, const char*> levels[] = {
        {"level_1_2", "level_1_3"},
        {"level_1_4_hard", "level_2_1_hard"}, // the next chapter
        {"level_1_4_expert", "level_2_1_expert"},
        {"level_2_4_hard", "level_1_1_expert"}, // the next difficulty
        {"level_2_4_expert", ""},
        {"equip_dungeon_forge_1", "equip_dungeon_forge_2"},
        {"equip_dungeon_forge_2", ""}, // only a hidden level follows
        {"dungeon_gold_3", ""},
        {"challenge_tower_3", ""},
    };
    for (const auto& [level, wanted] : levels)
    {
        const auto* next = Campaigns::GetLevelAfter(*Level::GetLevelData(level));
        EXPECT_EQ(next ? next->Id.Str() : "", wanted) << level;
    }
}

TEST_F(World, ASessionThatExpiresBringsEverythingBack)
{
    Win("level_1_1", 3);
    const auto& heroes = The<HeroService>();
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    EXPECT_TRUE(Finish(The<HeroService>().SetTeam("team_1", "Mine", 0, {heroes.GetAllOwnedHeroUniqueIds()[3]})));
    const auto start = Finish(world.StartBattle("level_1_2", false, {}));
    const std::size_t heroCount = heroes.GetAllOwnedHeroUniqueIds().size();

    server->DebugForceExpireSession();
    EXPECT_TRUE(RunUntil([&] {
        Frame(0.01);
        return server != ServicesManager::Get<net::ServerCommunicator>() && world.IsInited() &&
               The<WalletService>().IsInitialized();
    }));
    EXPECT_EQ(heroes.GetAllOwnedHeroUniqueIds().size(), heroCount);
    EXPECT_EQ(heroes.GetDefaultTeam()->Name, "Mine");
    EXPECT_EQ(The<WalletService>().GetCurrency("soft_currency"),
              FirstVictory(*Level::GetLevelData("level_1_1")).at("soft_currency"));
    EXPECT_TRUE(world.IsLevelCompleted("level_1_1"));

    sim::BattleLog log{.levelId = "level_1_2"};
    log.playerLogs.push_back({.playerId = "me", .won = true, .starsEarned = 1});
    EXPECT_EQ(Finish(world.EndBattle(start->BattleId, "me", log))->Result, EndBattleResult::Success); // it went on
}
