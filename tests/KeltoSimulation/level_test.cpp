#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"
#include <climits>

using namespace sim;

using Wave = std::vector<data::EnemyWaveDataT>;

// A level of the sample, with a team for each player. Enemies die as soon as they come, unless a test spares them.
struct TestLevel : HubListener
{
    explicit TestLevel(const std::string& levelId, std::vector<std::string> team = {}, int playerCount = 1,
                       void (*changeFirstWave)(Wave& wave) = nullptr)
    {
        if (changeFirstWave) changeFirstWave(const_cast<Wave&>(*gameData.GetItem<SO_EnemyWaveData>(levelId + "_1")));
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
    SampleGameData gameData;
    const auto& row = gameData.GetItem<SO_RawGameplayLevelData>("level_1_1")->front();
    struct Case
    {
        int damage;
        bool won;
        int stars;
    };
    for (const auto& [damage, won, stars] : {Case{0, true, 3},
                                             {row.LeaksFor2StarDowngrade, true, 2},
                                             {row.LeaksFor1StarDowngrade, true, 1},
                                             {row.StartingHealth, false, 0}})
    {
        TestLevel level("level_1_1");
        level.GetPlayer().Damage(damage);
        level.Run(300);
        ASSERT_TRUE(level.end);
        const BattleLog& log = level.end->battleLog;
        EXPECT_EQ(log.endReason, BattleEndReason::Finished);
        EXPECT_EQ(log.playerLogs[0].won, won);
        EXPECT_EQ(log.playerLogs[0].starsEarned, stars);
        EXPECT_EQ(log.playerLogs[0].keltoHealth, row.StartingHealth - damage);
        EXPECT_FALSE(log.speedWasChanged);
        if (won) EXPECT_EQ(level.enemyCount, log.playerLogs[0].totalLevelEnemies);
    }
}

TEST(LevelTest, AKeltoThatHasFallenIsLostUnlessTheLastEnemyWasKilled)
{
    TestLevel level("level_1_1");
    const Player& player = level.GetPlayer();
    level.GetPlayer().Damage(player.GetHealth() - 1);
    const int total = level.Controller().GetTotalEnemyCount(player.GetPlayerHandle());
    while (level.enemyCount < total - 1) level.Run(0.05f);
    level.spare = true;
    level.Run(300);
    ASSERT_TRUE(level.end);
    EXPECT_TRUE(player.IsDead());
    EXPECT_FALSE(level.end->battleLog.playerLogs[0].won);

    TestLevel saved("level_1_1");
    while (saved.enemyCount < total) saved.Run(0.05f); // the last one is killed as it comes
    saved.GetPlayer().Damage(saved.GetPlayer().GetHealth());
    saved.Run(0.1f);
    EXPECT_TRUE(saved.end->battleLog.playerLogs[0].won);
}

TEST(LevelTest, ABurnPaysTheBountyToo)
{
    TestLevel level("level_1_1", {"hero_tide_guard"}, 1, [](Wave& wave) { wave[0].BountyMin = 30; });
    level.spare = true;
    ASSERT_TRUE(level.Deploy(0, {8, 4}));
    while (level.enemyCount == 0) level.Run(0.05f);
    std::vector<CreepUnit*> creeps;
    level.sim.GetContext().GetEntitySystem().GetActiveEntities(creeps);
    HeroUnit& hero = level.GetPlayer().GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    creeps[0]->ApplyDamage(creeps[0]->GetCurrentHealth() - 1);
    creeps[0]->ApplyStatus("status_burn", hero.GetEntityHandle());
    const int before = level.GetPlayer().GetCurrency().GetCurrentCurrency();
    level.Run(1.1f);
    EXPECT_TRUE(creeps[0]->IsDead());
    EXPECT_GE(level.GetPlayer().GetCurrency().GetCurrentCurrency(), before + 30);
}

// Makes the third wave one of four enemies, who come every two seconds.
static void MakeThirdWave(TestLevel& level)
{
    auto& wave = const_cast<Wave&>(*level.gameData.GetItem<SO_EnemyWaveData>("level_1_1_3"));
    wave.resize(4, wave[0]);
    for (std::size_t i = 0; i < wave.size(); i++) wave[i].SpawnTime = 2 * static_cast<float>(i);
    level.sim.Restart(level.start, level.onEnd);
}

// The second and third wave come after the one before is complete, the last when half of the third is dead.
TEST(LevelTest, WavesComeByTheirConditions)
{
    TestLevel level("level_1_1");
    MakeThirdWave(level);
    while (level.stepTimes.size() < 3 && level.time < 200) level.Run(0.05f);
    ASSERT_EQ(level.stepTimes.size(), 3u);
    const auto& steps = *level.gameData.GetItem<SO_LevelCombatControllerData>("level_1_1");
    const auto length = [&](std::size_t step) {
        return level.gameData.GetItem<SO_EnemyWaveData>(steps[step].WaveData)->back().SpawnTime +
               steps[step].ConditionValue;
    };
    EXPECT_NEAR(level.stepTimes[0], 5, 0.11f);
    EXPECT_NEAR(level.stepTimes[1], 5 + length(0), 0.31f);
    EXPECT_NEAR(level.stepTimes[2], level.stepTimes[1] + length(1), 0.21f);

    level.spare = true;
    level.Run(9); // the third wave is on its way
    EXPECT_EQ(level.stepTimes.size(), 3u);
    const auto creeps = level.sim.GetContext().GetScratchLists().Take<CreepUnit*>();
    level.sim.GetContext().GetEntitySystem().GetActiveEntities(*creeps);
    for (CreepUnit* creep : *creeps) creep->Destroy(DestroyType::KilledInCombat);
    level.Run(0.2f);
    EXPECT_EQ(level.stepTimes.size(), 4u);
}

// In this level a wave comes when the previous enemies are hurt enough. Enemies still to come count as unhurt, unless
// no others are left.
TEST(LevelTest, AWaveMayComeWhenTheOneBeforeIsHurt)
{
    TestLevel level("level_1_1");
    MakeThirdWave(level);
    auto& script = *level.gameData.GetItem<SO_LevelCombatControllerData>("level_1_1");
    const_cast<data::LevelCombatControllerDataT&>(script[2]).ConditionType =
        data::LevelCombatControllerConditionType::PercentDamaged;
    level.Run(300);
    EXPECT_TRUE(level.end);

    level.end.reset();
    level.stepTimes.clear();
    const_cast<Wave&>(*level.gameData.GetItem<SO_EnemyWaveData>("level_1_1_4")).resize(1);
    level.sim.Restart(level.start, level.onEnd);
    while (level.stepTimes.size() < 3) level.Run(0.05f);
    level.spare = true;
    level.Run(9);
    const auto creeps = level.sim.GetContext().GetScratchLists().Take<CreepUnit*>();
    level.sim.GetContext().GetEntitySystem().GetActiveEntities(*creeps);
    ASSERT_EQ(creeps->size(), 4u);
    for (const float share : {0.3f, 0.2f}) // the limit is 0.25: 4 * 0.25, and 1 for the one to come, are half of 4
    {
        EXPECT_EQ(level.stepTimes.size(), 3u);
        for (CreepUnit* creep : *creeps) creep->ApplyDamage(creep->GetCurrentHealth() - share * creep->GetMaxHealth());
        level.Run(0.2f);
    }
    EXPECT_EQ(level.stepTimes.size(), 4u);
}

TEST(LevelTest, HeroesActOnlyOnCommandInASandbox)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    const auto& row = level.gameData.GetItem<SO_RawGameplayLevelData>("level_1_1")->front();
    const_cast<data::RawGameplayLevelDataT&>(row).SandboxMode = true;
    level.spare = true;
    ASSERT_TRUE(level.Deploy(0, {5, 5}));
    HeroUnit& hero = level.GetPlayer().GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    std::vector<CreepUnit*> creeps;
    const IAction& attack = *hero.GetActionControl().GetCurrentlyAssignedAction(data::ActionSlots::BasicAttack);
    for (int i = 0; i < 600 && !attack.CurrentlyHasTargets(); i++)
    {
        level.Run(0.05f);
        EXPECT_FALSE(hero.GetActionControl().GetCurrentAction() == &attack);
    }
    ASSERT_TRUE(attack.CurrentlyHasTargets());
    EXPECT_EQ(hero.GetCoreAbility()->GetCurMana(), hero.GetCoreAbility()->GetManaReq()); // a sandbox fills it fast
    hero.GetActionControl().QueueAction(data::ActionSlots::BasicAttack);
    EXPECT_EQ(hero.GetActionControl().GetCurrentAction(), &attack);
}

TEST(LevelTest, AnEnemyThatCantComeIsNotWaitedFor)
{
    TestLevel level("level_1_1", {}, 1, [](Wave& wave) {
        wave[0].UnitSpawned = "enemy_nobody";
        wave[1].UnitSpawned = "enemy_shaman";
    });
    const auto& actions = *level.gameData.GetItem<SO_SpecialActionsData>("enemy_shaman");
    const_cast<data::SpecialActionsDataT&>(actions[0]).ActionSlot = static_cast<data::ActionSlots>(99);
    level.Run(300);
    ASSERT_TRUE(level.end);
    EXPECT_EQ(level.enemyCount, level.end->battleLog.playerLogs[0].totalLevelEnemies - 2);
    const auto failures = TestLog::Lines("Spawn Failure");
    ASSERT_EQ(failures.size(), 2u);
    EXPECT_EQ(failures[0].Field("unit") + failures[1].Field("unit"), "enemy_nobodyenemy_shaman");
}

// The third wave comes when half of the second is dead.
TEST(LevelTest, NobodyWaitsForAWaveWithoutAPath)
{
    TestLevel level("level_1_1");
    for (auto& row : const_cast<Wave&>(*level.gameData.GetItem<SO_EnemyWaveData>("level_1_1_3")))
        row.SpawnPath = data::PathEnum::GroundedJ;
    level.Run(300);
    ASSERT_TRUE(level.end);
    EXPECT_TRUE(level.end->battleLog.playerLogs[0].won);
    EXPECT_EQ(TestLog::Lines("Spawn Failure").at(0).Field("wave"), "level_1_1_3");
}

TEST(LevelTest, RowsWithoutAnEnemyAreNotWaitedFor)
{
    TestLevel level("level_1_1");
    auto& wave = const_cast<Wave&>(*level.gameData.GetItem<SO_EnemyWaveData>("level_1_1_3"));
    for (std::size_t i = 1; i < wave.size(); i++) wave[i].UnitSpawned = {};
    level.sim.Restart(level.start, level.onEnd);
    level.Run(300);
    EXPECT_TRUE(level.end);
}

TEST(LevelTest, AWaveThatRestartsComesForEver)
{
    TestLevel level("level_1_1", {}, 1, [](Wave& wave) { wave.back().RestartWave = true; });
    level.Run(300);
    EXPECT_FALSE(level.end);
    EXPECT_GT(level.stepTimes.size(), 10u); // the level has four
}

TEST(LevelTest, PointsComeWithTimeAndWhenTheyHaveFlownIn)
{
    TestLevel level("level_1_1");
    const GameplayLevelData& data = level.Controller().GetGameplayLevelData();
    const int start = data.StartingCurrency(0), cap = data.CurrencyCap();
    const float interval = 60 / data.DeploymentEnergyRegenPerMinute(0);
    CombatCurrency& currency = level.GetPlayer().GetCurrency();
    level.Run(4.9f);
    EXPECT_EQ(currency.GetCurrentCurrency(), start); // nothing before the first wave
    level.Run(0.2f + 5 * interval);
    EXPECT_EQ(currency.GetCurrentCurrency(), start + 5);

    currency.AnimateAddedCurrency(cap, {}, data::DeploymentPointSource::Uncategorized);
    EXPECT_EQ(currency.GetCurrentCurrency(), start + 5);
    level.Run(1);
    EXPECT_EQ(currency.GetCurrentCurrency(), cap);

    level.Run(1.3f * interval);
    EXPECT_TRUE(currency.TryPurchase(10));
    level.Run(interval - 0.1f); // after a while at the cap, the next point takes a full interval
    EXPECT_EQ(currency.GetCurrentCurrency(), cap - 10);
    level.Run(0.2f);
    EXPECT_EQ(currency.GetCurrentCurrency(), cap - 9);

    currency.AnimateAddedCurrency(5, {}, data::DeploymentPointSource::Uncategorized);
    level.sim.Restart(level.start, level.onEnd);
    level.Run(5 + 0.9f * interval);
    EXPECT_EQ(currency.GetCurrentCurrency(), start);
}

TEST(LevelTest, RefusalsSayWhyAndCostNothing)
{
    TestLevel level("level_1_1", {"hero_tide_guard", "hero_thorn_archer"});
    CombatCurrency& currency = level.GetPlayer().GetCurrency();
    EXPECT_TRUE(level.Deploy(0, {3, 5}));
    const int points = currency.GetCurrentCurrency();
    EXPECT_FALSE(level.Deploy(0, {4, 5})); // the hero is there already
    EXPECT_FALSE(level.Deploy(1, {3, 5}));
    EXPECT_FALSE(level.Deploy(1, {0, 0}));
    EXPECT_EQ(currency.GetCurrentCurrency(), points);

    const int cost = level.GetPlayer().GetAllHeroInfo()[1]->CalculateCost();
    currency.TryPurchase(points);
    currency.GainCurrency(cost - 1);
    EXPECT_FALSE(level.Deploy(1, {5, 5}));
    currency.GainCurrency(1);
    EXPECT_TRUE(level.Deploy(1, {5, 5}));
    EXPECT_EQ(currency.GetCurrentCurrency(), 0);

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

TEST(LevelTest, ARestartResetsHeroes)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    HeroUnit& hero = level.GetPlayer().GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    for (int run = 0; run < 20; run++)
    {
        EXPECT_EQ(hero.GetSpawnedFacing(), data::Facing::NONE);
        EXPECT_EQ(hero.GetForward(), (Vec2{1, 0}));
        ASSERT_TRUE(level.Deploy(0, {5, 5}));
        level.Run(1);
        hero.Destroy(DestroyType::Sold);
        level.Run(0.05f);
        EXPECT_TRUE(hero.IsInPlay());
        level.Run(0.05f);
        EXPECT_FALSE(hero.IsInPlay());

        level.GetPlayer().GetCurrency().GainCurrency(50);
        ASSERT_TRUE(level.Deploy(0, {5, 5}));
        hero.Destroy(DestroyType::KilledInCombat);
        level.Run(7.9f);
        level.sim.ForceEndSim(BattleEndReason::Quit, {});
        EXPECT_EQ(level.end->battleLog.durationInSecs, 4);
        level.end.reset();
        level.sim.Restart(level.start, level.onEnd);
    }
}

TEST(LevelTest, AHeroIsSoldOnce)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    ASSERT_TRUE(level.Deploy(0, {5, 5}));
    level.Run(3);
    PlayerHero& hero = *level.GetPlayer().GetAllHeroInfo()[0];
    CombatCurrency& currency = level.GetPlayer().GetCurrency();
    const int points = currency.GetCurrentCurrency();
    const int paid = hero.GetPaidCost();
    const SellData sale{.hero = hero.GetHeroSpawnInstance().GetEntityHandle()};
    level.sim.GetContext().GetCombatManager().ProcessOperation(sale);
    level.sim.GetContext().GetCombatManager().ProcessOperation(sale);
    EXPECT_FALSE(hero.IsDeployed());
    EXPECT_FALSE(level.GetPlayer().IsDeploymentCapped());
    EXPECT_GT(hero.CalculateCost(), paid);
    level.Run(2.9f); // the waves begin after 5 seconds, and the price is on its way
    EXPECT_EQ(currency.GetCurrentCurrency(), points + hero.GetIdentity().HeroData->Sell);

    level.Run(300);
    ASSERT_TRUE(level.end);
    EXPECT_EQ(level.end->battleLog.playerLogs[0].heroSells, 1);
    EXPECT_EQ(level.end->battleLog.playerLogs[0].cpSpent, paid);
}

TEST(LevelTest, WoundedHeroesSellForLessOnceTheWavesHaveStarted)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    ASSERT_TRUE(level.Deploy(0, {5, 5}));
    HeroUnit& hero = level.GetPlayer().GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    CombatManager& combat = level.sim.GetContext().GetCombatManager();
    const int price = hero.GetHero().HeroData->Sell;
    hero.ApplyDamage(hero.GetMaxHealth() * 0.75f);
    EXPECT_EQ(combat.ComputeSellValue(hero), price);
    level.Run(6);
    hero.GetStats().AddInternalStatSource(StatTypes::SellValueIncrease, 3.9f);
    EXPECT_EQ(combat.ComputeSellValue(hero), std::ceil(hero.GetCurrentPercentHealth() * static_cast<float>(price + 3)));
    EXPECT_LT(combat.ComputeSellValue(hero), price);
    const auto& noPenalty = level.sim.GetContext().GetStatusEffectLibrary().MakeCustomDefinition(
        {}, data::StatusCombatEffects::IgnoreSellPenalty);
    hero.GetStatusEffects().ApplyStatusEffect(noPenalty, {.sourceEntity = hero.GetEntityHandle()}, 1, -1);
    EXPECT_EQ(combat.ComputeSellValue(hero), price + 3);
    hero.GetStats().AddInternalStatSource(StatTypes::SellValueIncrease, 1e10f);
    EXPECT_EQ(combat.ComputeSellValue(hero), INT_MAX);
}

TEST(LevelTest, OnlyLivingHeroesAreBoosted)
{
    TestLevel level("level_1_1", {"hero_thorn_archer"});
    ASSERT_TRUE(level.Deploy(0, {5, 5}));
    HeroUnit& hero = level.GetPlayer().GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    CombatCurrency& currency = level.GetPlayer().GetCurrency();
    currency.GainCurrency(100);
    const int points = currency.GetCurrentCurrency();
    EXPECT_TRUE(level.GetPlayer().TryBoostHero(hero.GetEntityHandle()));
    const int left = currency.GetCurrentCurrency();
    EXPECT_LT(left, points);
    hero.Destroy(DestroyType::KilledInCombat);
    EXPECT_FALSE(level.GetPlayer().TryBoostHero(hero.GetEntityHandle()));
    EXPECT_EQ(currency.GetCurrentCurrency(), left);
}

TEST(LevelTest, AMatchIsDecidedInSuddenDeath)
{
    TestLevel level("pvp_arena_1", {}, 2);
    struct Listener : HubListener
    {
        void HandleScript(const std::string& id, PlayerHandle) { scripts.push_back(id); }
        std::vector<std::string> scripts;
    } listener;
    CombatControllerStarted::RegisterListener<&Listener::HandleScript>(level.sim.GetContext().GetEventHub(), &listener);
    level.settings.speed = 2;
    const auto& match = level.gameData.GetItem<SO_RawGameplayLevelDataPvp>("pvp_arena_1")->front();
    const float length = static_cast<float>(match.MatchSeconds) / 2;
    for (int run = 0; run < 3; run++) // sudden death begins in the same tick each time
    {
        level.Run(length + 2.55f);
        EXPECT_TRUE(listener.scripts.empty());
        level.Run(0.05f);
        EXPECT_EQ(listener.scripts, std::vector<std::string>(2, "pvp_arena_1_sudden_death"));
        level.Run(0.05f);
        EXPECT_FALSE(level.end);
        if (run < 2) level.sim.Restart(level.start, level.onEnd);
        listener.scripts.clear();
    }

    level.GetPlayer(0).Damage(100);
    level.Run(0.1f);
    ASSERT_TRUE(level.end);
    EXPECT_FALSE(level.end->battleLog.playerLogs[0].won);
    EXPECT_TRUE(level.end->battleLog.playerLogs[1].won);
}
