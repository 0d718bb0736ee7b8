#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

// A level of the sample, with a team for each player. Whoever comes dies at once, unless a test spares them.
struct TestLevel : HubListener
{
    explicit TestLevel(const std::string& levelId, std::vector<std::string> team = {}, int playerCount = 1)
    {
        SimInitData data{.levelId = levelId,
                         .mode = playerCount == 1 ? GameMode::SinglePlayer : GameMode::PlayerVsPlayer};
        for (int i = 0; i < playerCount; i++)
        {
            data.players.push_back({.playerId = std::to_string(i)});
            if (i == 1) data.players[1].hostilityGroup = HostilityGroup::PlayerGroupB;
            for (const std::string& hero : team)
                data.players[i].heroes.push_back(HeroUtility::CreateFake(hero, 1, 0, 1, 1));
        }
        EXPECT_TRUE(sim.Init(data).success);
        EventHub& hub = sim.GetContext().GetEventHub();
        EnemySpawnedEvent::RegisterListener<&TestLevel::HandleEnemySpawned>(hub, this);
        CombatStepAdvancedEvent::RegisterListener<&TestLevel::HandleStep>(hub, this);
        sim.Start(start, onEnd);
    }

    void Run(float seconds)
    {
        for (int ticks = ToInteger(std::round(seconds * 20)); ticks > 0 && !end; ticks--, time += 0.05f) sim.Tick();
    }

    void HandleEnemySpawned(CreepUnit& creep, int, bool)
    {
        enemyCount++;
        if (!spare) creep.Destroy(DestroyType::KilledInCombat);
    }

    void HandleStep(const data::LevelCombatControllerDataT&, int, const std::string&, PlayerHandle)
    {
        stepTimes.push_back(time);
    }

    SimController& Controller() { return sim.GetContext().GetSimController(); }
    Player& GetPlayer(std::size_t index = 0) { return *Controller().GetPlayers().at(index); }

    bool Deploy(int hero, Int2 tile)
    {
        return GetPlayer().TryPlaceAndPurchaseHero(
            *Controller().GetLevelMap().GetTile(tile),
            GetPlayer().GetAllHeroInfo().at(hero)->GetIdentity().HeroInstance->HeroUniqueId, data::Facing::NORTH);
    }

    TestTime settings;
    NoAbTests abTests;
    SampleGameData gameData;
    GameSim sim{gameData, abTests, {.TimeSettings = settings}};
    const BattleStart start{.battleId = "battle", .seed = 7};
    const GameSim::EndCallback onEnd = [this](const BattleEndData& data) { end = data; };
    std::optional<BattleEndData> end;
    bool spare = false;
    int enemyCount = 0;
    float time = 0;
    std::vector<float> stepTimes;
};

TEST(LevelTest, StarsDependOnWhatGotThrough)
{
    struct Case
    {
        int damage;
        bool won;
        int stars;
    };
    for (const auto& [damage, won, stars] : {Case{0, true, 3}, {1, true, 2}, {5, true, 1}, {10, false, 0}})
    {
        TestLevel level("level_1_1");
        level.GetPlayer().Damage(damage);
        level.Run(300);
        ASSERT_TRUE(level.end);
        const BattleLog& log = level.end->battleLog;
        EXPECT_EQ(log.endReason, BattleEndReason::Finished);
        EXPECT_EQ(log.playerLogs[0].won, won);
        EXPECT_EQ(log.playerLogs[0].starsEarned, stars);
        EXPECT_EQ(log.playerLogs[0].keltoHealth, 10 - damage);
        EXPECT_FALSE(log.speedWasChanged);
        if (won) EXPECT_EQ(level.enemyCount, log.playerLogs[0].totalLevelEnemies);
    }
}

// Its first waves come 8 seconds after each other, the last when half of the one before is dead.
TEST(LevelTest, WavesComeByTheirConditions)
{
    TestLevel level("level_1_1");
    level.Run(30);
    ASSERT_EQ(level.stepTimes.size(), 3u);
    EXPECT_NEAR(level.stepTimes[0], 5, 0.11f);
    EXPECT_NEAR(level.stepTimes[1], 5 + 3 + 8, 0.31f);
    EXPECT_NEAR(level.stepTimes[2], level.stepTimes[1] + 5 + 8, 0.21f);

    level.spare = true;
    level.Run(9); // the third wave is on its way
    EXPECT_EQ(level.stepTimes.size(), 3u);
    const auto creeps = level.sim.GetContext().GetScratchLists().Take<CreepUnit*>();
    level.sim.GetContext().GetEntitySystem().GetActiveEntities(*creeps);
    for (CreepUnit* creep : *creeps) creep->Destroy(DestroyType::KilledInCombat);
    level.Run(0.2f);
    EXPECT_EQ(level.stepTimes.size(), 4u);
}

TEST(LevelTest, PointsComeInTimeAndByAir)
{
    TestLevel level("level_1_1");
    CombatCurrency& currency = level.GetPlayer().GetCurrency();
    level.Run(4.9f);
    EXPECT_EQ(currency.GetCurrentCurrency(), 24); // nothing before the first wave
    level.Run(10.2f);
    EXPECT_EQ(currency.GetCurrentCurrency(), 24 + 5);

    currency.AnimateAddedCurrency(100, {}, data::DeploymentPointSource::Uncategorized);
    EXPECT_EQ(currency.GetCurrentCurrency(), 29);
    level.Run(0.9f);
    EXPECT_EQ(currency.GetCurrentCurrency(), 99); // the cap

    level.Run(10);
    EXPECT_TRUE(currency.TryPurchase(10));
    level.Run(1.9f); // after a time at the cap the first point takes its full two seconds
    EXPECT_EQ(currency.GetCurrentCurrency(), 89);
    level.Run(0.2f);
    EXPECT_EQ(currency.GetCurrentCurrency(), 90);

    currency.AnimateAddedCurrency(5, {}, data::DeploymentPointSource::Uncategorized);
    level.sim.Restart(level.start, level.onEnd);
    level.Run(7);
    EXPECT_EQ(currency.GetCurrentCurrency(), 24);
}

TEST(LevelTest, RefusalsSayWhyAndCostNothing)
{
    TestLevel level("level_1_1", {"hero_tide_guard", "hero_thorn_archer", "hero_sun_lancer"});
    EXPECT_TRUE(level.Deploy(0, {3, 5}));
    EXPECT_FALSE(level.Deploy(0, {4, 5})); // it is there already
    EXPECT_FALSE(level.Deploy(1, {3, 5}));
    EXPECT_FALSE(level.Deploy(1, {0, 0}));
    EXPECT_TRUE(level.Deploy(1, {5, 5}));
    EXPECT_FALSE(level.Deploy(2, {6, 5}));
    level.GetPlayer().GetCurrency().GainCurrency(60);
    EXPECT_TRUE(level.Deploy(2, {6, 5}));
    EXPECT_EQ(level.GetPlayer().GetCurrency().GetCurrentCurrency(), 24 - 10 - 10 + 60 - 14);

    std::vector<std::string> reasons;
    for (const auto& line : TestLog::Lines("Hero Purchase Failed"))
        if (const std::string reason = line.Field("reason"); reason != "(no field)") reasons.push_back(reason);
    EXPECT_EQ(reasons, (std::vector<std::string>{"hero not ready for deployment", "occupied", "placement type mismatch",
                                                 "cannot afford cost"}));
}

TEST(LevelTest, AFullMapTakesNoPoints)
{
    TestLevel level("level_1_1", {"hero_tide_guard", "hero_thorn_archer", "hero_night_blade", "hero_ember_knight",
                                  "hero_sun_lancer"});
    level.GetPlayer().GetCurrency().GainCurrency(70);
    for (int i = 0; i < 4; i++) EXPECT_TRUE(level.Deploy(i, {3 + i, 5}));
    const int points = level.GetPlayer().GetCurrency().GetCurrentCurrency();
    EXPECT_FALSE(level.Deploy(4, {7, 5}));
    EXPECT_EQ(TestLog::Lines("Hero Purchase Failed").back().Field("reason"), "deployment cap reached");
    EXPECT_EQ(level.GetPlayer().GetCurrency().GetCurrentCurrency(), points);
    EXPECT_FALSE(level.Controller().GetLevelMap().GetTile({7, 5})->GetOccupyingHero());
}

TEST(LevelTest, AHeroIsSoldOnce)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    ASSERT_TRUE(level.Deploy(0, {5, 5}));
    level.Run(6);
    const int points = level.GetPlayer().GetCurrency().GetCurrentCurrency();
    PlayerHero& hero = *level.GetPlayer().GetAllHeroInfo()[0];
    const SellData sale{.hero = hero.GetHeroSpawnInstance().GetEntityHandle()};
    level.sim.GetContext().GetCombatManager().ProcessOperation(sale);
    level.sim.GetContext().GetCombatManager().ProcessOperation(sale);
    EXPECT_FALSE(hero.IsDeployed());
    EXPECT_FALSE(level.Deploy(0, {5, 5})); // it rests
    EXPECT_EQ(hero.CalculateCost(), 15);
    level.Run(0.9f);
    EXPECT_EQ(level.GetPlayer().GetCurrency().GetCurrentCurrency(), points + 5);

    level.Run(300);
    ASSERT_TRUE(level.end);
    EXPECT_EQ(level.end->battleLog.playerLogs[0].heroSells, 1);
    EXPECT_EQ(level.end->battleLog.playerLogs[0].cpSpent, 10);
}

TEST(LevelTest, AMatchIsDecidedInSuddenDeath)
{
    TestLevel level("pvp_arena_1", {}, 2);
    std::vector<std::string> scripts;
    struct Listener : HubListener
    {
        void HandleScript(const std::string& id, PlayerHandle) { scripts.push_back(id); }
        std::vector<std::string> scripts;
    } listener;
    CombatControllerStarted::RegisterListener<&Listener::HandleScript>(level.sim.GetContext().GetEventHub(), &listener);
    level.Run(184);
    EXPECT_TRUE(listener.scripts.empty());
    level.Run(10);
    EXPECT_EQ(listener.scripts, std::vector<std::string>(2, "pvp_arena_1_sudden_death"));
    EXPECT_FALSE(level.end);

    level.GetPlayer(0).Damage(100);
    level.Run(0.1f);
    ASSERT_TRUE(level.end);
    EXPECT_FALSE(level.end->battleLog.playerLogs[0].won);
    EXPECT_TRUE(level.end->battleLog.playerLogs[1].won);
}
