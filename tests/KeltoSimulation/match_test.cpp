#include "KeltoGameDataTypes/schema/ailogic_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/LevelCombatUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/PcgRandom.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

// A battle of one or two players, any of whom may be the computer.
struct TestMatch : HubListener, ISimListener
{
    void Start(const std::string& levelId, std::vector<SimInitPlayerInfo> players, int seed = 7)
    {
        const GameMode mode = players.size() == 1 ? GameMode::SinglePlayer : GameMode::PlayerVsPlayer;
        if (players.size() == 2) players[1].hostilityGroup = HostilityGroup::PlayerGroupB;
        ASSERT_TRUE(sim.Init({.levelId = levelId, .mode = mode, .players = std::move(players)}).success);
        EnemySpawnedEvent::RegisterListener<&TestMatch::HandleEnemySpawned>(sim.GetContext().GetEventHub(), this);
        sim.Start({.battleId = "battle", .seed = seed}, onEnd);
    }

    SimInitPlayerInfo Bot(const std::string& logicId) const
    {
        return {.heroes = AiUtility::ExtractTeamFromLogicId(logicId, gameData), .aiLogicId = logicId};
    }

    void Run(float seconds)
    {
        for (int ticks = ToInteger(std::round(seconds * 20)); ticks > 0 && !end; ticks--) sim.Tick();
    }

    void HandleEnemySpawned(CreepUnit& creep, int, bool isSent)
    {
        if (isSent) sent.push_back({creep.GetDataId(), creep.GetSpawn().path.Id});
    }

    // Sends the player's command for more enemies, and returns whether it succeeded.
    bool AskForMore(std::size_t player)
    {
        frames::SimInputFrameT commands{.FrameNumber = ++commandCounts.at(player)};
        commands.PlayerInputInfoItem.PlayerHandle = GetPlayer(player).GetPlayerHandle();
        commands.SendMoreInputItems.Add() = {.RequestId = 5};
        sim.PushInputFrame(frames::FrameWriter().Write(commands));
        answer.reset();
        sim.Tick();
        return answer.value();
    }

    void ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t> bytes) override
    {
        frames::SimUpdateFramesT batch;
        frames::SimUpdateFrameT frame;
        ASSERT_TRUE(frames::ReadFrame(bytes, batch) && frames::ReadFrame(batch.Updates[0].SerializedData, frame));
        for (const auto& response : frame.GenericRpcResponseItems) answer = response.Success;
    }

    SimController& Controller() { return sim.GetContext().GetSimController(); }
    Player& GetPlayer(std::size_t index = 0) { return *Controller().GetPlayers().at(index); }

    std::vector<CreepUnit*> Enemies() const
    {
        std::vector<CreepUnit*> all;
        sim.GetContext().GetEntitySystem().GetActiveEntities(all);
        return all;
    }

    bool Deploy(std::size_t hero, Int2 tile, std::size_t player = 0)
    {
        return GetPlayer(player).TryPlaceAndPurchaseHero(
            *Controller().GetLevelMap().GetTile(tile),
            GetPlayer(player).GetAllHeroInfo().at(hero)->GetIdentity().HeroInstance->HeroUniqueId, data::Facing::NORTH);
    }

    TestTime settings;
    NoAbTests abTests;
    SampleGameData gameData;
    GameSim sim{gameData, abTests, {.TimeSettings = settings}};
    const GameSim::EndCallback onEnd = [this](const BattleEndData& data) { end = data; };
    std::optional<BattleEndData> end;
    std::vector<std::pair<std::string, data::PathEnum>> sent;
    std::array<std::uint32_t, 2> commandCounts{};
    std::optional<bool> answer;
};

static SimInitPlayerInfo Team(const std::vector<std::string>& heroes)
{
    SimInitPlayerInfo player;
    for (const std::string& hero : heroes) player.heroes.push_back(HeroUtility::CreateFake(hero, 1, 0, 1, 1));
    return player;
}

TEST(MatchTest, DeployedHeroesSendEnemiesToTheOtherLane)
{
    TestMatch match;
    match.Start("pvp_arena_1", {Team({"hero_tide_guard"}), Team({"hero_night_blade"})});
    match.Run(6);
    ASSERT_TRUE(match.Deploy(0, {2, 4}));
    ASSERT_TRUE(match.Deploy(0, {10, 4}, 1));
    match.Run(1);
    EXPECT_TRUE(match.sent.empty()) << "they come with the next cycle";
    match.Run(60);
    using enum data::PathEnum;
    ASSERT_GE(match.sent.size(), 4u);
    match.sent.resize(4); // more come for what the heroes kill
    EXPECT_EQ(match.sent, (std::vector<std::pair<std::string, data::PathEnum>>{{"enemy_bat", PvpReceiveFlying1},
                                                                               {"enemy_bat", PvpReceiveFlying1},
                                                                               {"enemy_goblin", PvpReceiveGrounded2},
                                                                               {"enemy_goblin", PvpReceiveGrounded2}}));
}

TEST(MatchTest, WhatIsSentLaterInACycleComesLaterInTheNext)
{
    const SampleGameData gameData;
    const float length = LevelCombatUtility::ComputeCycleTime(0, gameData).cycleMax;
    const CycleTime time = LevelCombatUtility::ComputeCycleTime(1.5f * length, gameData);
    EXPECT_EQ(time.cycle, 1);
    EXPECT_EQ(time.cycleTime, length / 2);
    EXPECT_EQ(time.timeToNextCycle, length / 2);
    EXPECT_EQ(time.cycleCompletionPercentage, 0.5f);
    EXPECT_EQ(time.spawnTime, 0.75f * length);
}

TEST(MatchTest, PlayersAskForMoreEnemiesUntilSuddenDeath)
{
    TestMatch match;
    match.Start("pvp_arena_1", {Team({}), Team({})});
    match.sim.SubscribeToViewUpdates(match.GetPlayer().GetPlayerHandle(), match);
    EXPECT_FALSE(match.AskForMore(0)) << "there is no charge yet";
    match.Run(60);
    const auto charges = [&](std::size_t player) { return match.GetPlayer(player).GetCurrency().GetSendMoreCharges(); };
    const auto count = [&](std::size_t player) {
        return std::ranges::count(match.Enemies(), match.GetPlayer(player).GetPlayerHandle(),
                                  [](const CreepUnit* creep) { return creep->GetSpawn().targetPlayer; });
    };
    for (const std::size_t player : {0, 1}) // more enemies come into the lane of the player who asks
    {
        const auto before = count(player), ofOther = count(1 - player);
        const int full = charges(player);
        EXPECT_TRUE(match.AskForMore(player));
        EXPECT_EQ(charges(player), full - 1);
        match.Run(0.05f);
        EXPECT_EQ(count(player), before + 1);
        EXPECT_EQ(count(1 - player), ofOther);
    }

    for (const auto& each : match.Controller().GetPlayers()) each->Damage(-1000); // keeps the players alive until then
    match.Run(130);
    const int left = charges(0);
    EXPECT_GT(left, 0);
    EXPECT_FALSE(match.AskForMore(0));
    EXPECT_EQ(charges(0), left);
}

TEST(MatchTest, WhatGetsThroughPaysTheOpponent)
{
    TestMatch match;
    match.Start("pvp_arena_1", {Team({}), Team({})});
    match.Run(12);
    const std::vector<CreepUnit*> creeps = match.Enemies();
    ASSERT_FALSE(creeps.empty());
    const bool isFirst = creeps[0]->GetSpawn().targetPlayer == match.GetPlayer(0).GetPlayerHandle();
    creeps[0]->Destroy(DestroyType::Leaked);
    const int mine = match.GetPlayer(isFirst ? 0 : 1).GetCurrency().GetCurrentCurrency();
    const int theirs = match.GetPlayer(isFirst ? 1 : 0).GetCurrency().GetCurrentCurrency();
    match.Run(1);
    const int gained = match.GetPlayer(isFirst ? 0 : 1).GetCurrency().GetCurrentCurrency() - mine;
    EXPECT_EQ(match.GetPlayer(isFirst ? 1 : 0).GetCurrency().GetCurrentCurrency() - theirs,
              gained + match.Controller().GetGameplayLevelData().CpRewardOnLeak());
}

// The opponent gets a point for each enemy that is left.
TEST(MatchTest, ARoundEndsByRemovingTheEnemiesLeft)
{
    TestMatch match;
    match.Start("pvp_arena_1", {Team({}), Team({})});
    struct Listener : HubListener
    {
        void HandleDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle)
        {
            if (type == DestroyType::Wiped)
                wiped[entities->GetActiveEntity<CreepUnit>(unit)->GetSpawn().targetPlayer.GetId()]++;
        }
        void HandlePoints(PlayerHandle player, int points, data::DeploymentPointSource source)
        {
            if (source == data::DeploymentPointSource::UnitWiped) gained[player.GetId()] += points;
        }
        EntitySystem* entities = nullptr;
        std::map<std::uint32_t, int> wiped, gained;
    } listener;
    ISimContext& context = match.sim.GetContext();
    listener.entities = &context.GetEntitySystem();
    UnitWillBeDestroyedEvent::RegisterListener<&Listener::HandleDestroyed>(context.GetEventHub(), &listener);
    DeploymentPointsSourcedEvent::RegisterListener<&Listener::HandlePoints>(context.GetEventHub(), &listener);
    for (const auto& player : match.Controller().GetPlayers()) player->Damage(-1000); // keeps them alive until then
    match.Run(59.9f);
    EXPECT_TRUE(listener.wiped.empty());
    match.Run(0.3f);
    const auto mine = match.GetPlayer(0).GetPlayerHandle().GetId(),
               theirs = match.GetPlayer(1).GetPlayerHandle().GetId();
    EXPECT_GT(listener.wiped[mine], 0);
    EXPECT_GT(listener.wiped[theirs], 0);
    match.Run(2);
    EXPECT_EQ(listener.gained[mine], listener.wiped[theirs]);
    EXPECT_EQ(listener.gained[theirs], listener.wiped[mine]);
}

TEST(AiPlayerTest, SavesForTheMostUrgentHero)
{
    TestMatch match;
    match.Start("pvp_arena_1", {Team({}), match.Bot("bot_ember")});
    Player& bot = match.GetPlayer(1);
    const auto& heroes = bot.GetAllHeroInfo();
    ASSERT_EQ(heroes.size(), 5u);
    CombatCurrency& currency = bot.GetCurrency();
    currency.TryPurchase(currency.GetCurrentCurrency());
    currency.GainCurrency(heroes[0]->CalculateCost() - 1);
    match.Run(5);
    EXPECT_FALSE(std::ranges::any_of(heroes, [](const auto& hero) { return hero->IsDeployed(); }));
    currency.GainCurrency(1);
    match.Run(0.1f);
    EXPECT_TRUE(heroes[0]->IsDeployed());
    match.Run(4.8f);
    currency.GainCurrency(99);
    EXPECT_FALSE(heroes[1]->IsDeployed());
    match.Run(0.5f);
    EXPECT_TRUE(std::ranges::all_of(heroes, [](const auto& hero) { return hero->IsDeployed(); }) ||
                !bot.CanPurchaseHero(*heroes.back()));
}

TEST(AiPlayerTest, ASeedChoosesTheOpponent)
{
    const SampleGameData gameData;
    std::set<std::string> chosen;
    for (const std::string seed : {"", "a", "b", "c", "d", "e", "f"})
    {
        const auto id = AiUtility::TryGenAiLogicIdFromSeed("pvp_arena_1", 2, gameData, seed);
        ASSERT_TRUE(id);
        EXPECT_EQ(id, AiUtility::TryGenAiLogicIdFromSeed("pvp_arena_1", 2, gameData, seed));
        chosen.insert(*id);
    }
    EXPECT_EQ(chosen, (std::set<std::string>{"bot_ember", "bot_wanderer"}));
    EXPECT_FALSE(AiUtility::TryGenAiLogicIdFromSeed("pvp_arena_1", 9, gameData));
}

TEST(AiPlayerTest, OpponentsFightToTheEnd)
{
    TestMatch match;
    match.Start("pvp_arena_1", {match.Bot("bot_night_west"), match.Bot("bot_night")});
    match.Run(600);
    ASSERT_TRUE(match.end);
    for (const PlayerLog& player : match.end->battleLog.playerLogs)
    {
        EXPECT_GE(player.heroDeploys, 6);
        EXPECT_GE(player.abilityActivations, 30) << "each hero uses its ability again and again";
    }
    EXPECT_GT(match.end->battleLog.durationInSecs, 60);
    EXPECT_EQ(std::ranges::count(TestLog::Get().lines, LogType::Error, &TestLog::Line::type), 0);
}

struct AutoplayTest : testing::Test
{
    AutoplayTest() { match.Start("level_1_1", {Team({"hero_tide_guard", "hero_thorn_archer"})}); }

    void Play()
    {
        match.end.reset();
        match.Run(1);
        EXPECT_TRUE(match.Deploy(0, {3, 5}));
        match.Run(6);
        EXPECT_TRUE(match.Deploy(1, {5, 5}));
        match.Run(30.33f);
        match.sim.GetContext().GetCombatManager().ProcessOperation(
            SellData{.hero = match.GetPlayer().GetAllHeroInfo()[1]->GetHeroSpawnInstance().GetEntityHandle()});
        match.Run(300);
        ASSERT_TRUE(match.end);
    }

    TestMatch match;
};

TEST_F(AutoplayTest, ARecordingPlaysToTheSameResult)
{
    Play();
    match.sim.Restart({.battleId = "second", .seed = 8}, match.onEnd);
    Play();
    const BattleEndData recorded = *match.end;
    ASSERT_EQ(recorded.autoLog.commands.size(), 3u);
    EXPECT_EQ(recorded.autoLog.commands[0].timestamp.stepId, "PRE_SPAWN_STEP");
    EXPECT_EQ(recorded.autoLog.randomizationSeed, 8);

    for (int i = 0; i < 2; i++)
    {
        match.end.reset();
        match.sim.Restart({.battleId = "replay", .autoLog = &recorded.autoLog}, match.onEnd);
        match.Run(400);
        ASSERT_TRUE(match.end);
        const PlayerLog& player = match.end->battleLog.playerLogs[0];
        const PlayerLog& expected = recorded.battleLog.playerLogs[0];
        EXPECT_TRUE(match.end->battleLog.startedAsAuto);
        EXPECT_FALSE(match.end->battleLog.tookOverAuto);
        EXPECT_EQ(player.starsEarned, expected.starsEarned);
        EXPECT_EQ(player.keltoHealth, expected.keltoHealth);
        EXPECT_EQ(player.heroDeploys, 2);
        EXPECT_EQ(player.heroSells, 1);
        EXPECT_EQ(match.sim.GetContext().GetAutoplaySystem().GetDirector().GetCommandsDiverged(), 0);
    }
}

TEST_F(AutoplayTest, TheSameUnitsDieAtTheSameTimeAsAbilitiesAreUsedAgain)
{
    EXPECT_TRUE(match.Deploy(0, {3, 5}));
    match.Run(6);
    EXPECT_TRUE(match.Deploy(1, {5, 5}));
    while (!match.end)
    {
        match.Run(0.05f);
        for (const auto& hero : match.GetPlayer().GetAllHeroInfo())
            if (HeroUnit& unit = hero->GetHeroSpawnInstance(); unit.IsInPlay() && !match.end) unit.TryUseAbility();
    }
    const AutoplaySimLog recorded = match.end->autoLog;
    ASSERT_GT(recorded.commands.size(), 4u);

    match.end.reset();
    match.sim.Restart({.battleId = "replay", .autoLog = &recorded}, match.onEnd);
    match.Run(400);
    ASSERT_TRUE(match.end);
    const auto& replay = match.end->autoLog;
    ASSERT_EQ(replay.deaths.size(), recorded.deaths.size());
    for (std::size_t i = 0; i < replay.deaths.size(); i++)
    {
        EXPECT_EQ(replay.deaths[i].unitId, recorded.deaths[i].unitId);
        EXPECT_NEAR(replay.deaths[i].lifetimeMs, recorded.deaths[i].lifetimeMs, 1); // its ends are rounded
    }
    EXPECT_EQ(replay.commands.size(), recorded.commands.size());
}

// With several commands at the same moment, cancelled abilities, and another battle before.
TEST(RepetitionTest, AReplayMatchesTheBattleInEveryTick)
{
    const auto team = Team({"hero_tide_guard", "hero_ember_mage", "hero_thorn_archer", "hero_moss_healer"});
    for (int seed = 1; seed <= 5; seed++)
    {
        PcgRandom random(seed);
        TestMatch first, second;
        first.Start("level_1_3", {team});
        second.Start("level_1_3", {team});
        const auto act = [&] {
            const auto index = static_cast<std::size_t>(random.Next(4));
            HeroUnit& unit = first.GetPlayer().GetAllHeroInfo()[index]->GetHeroSpawnInstance();
            const Int2 tile{random.Next(12), random.Next(10)};
            if (unit.IsInPlay())
                unit.CancelAbility() || unit.TryUseAbility() || first.GetPlayer().TryBoostHero(unit.GetEntityHandle());
            else if (first.Controller().GetLevelMap().GetTile(tile))
                first.Deploy(index, tile);
        };
        const auto play = [](TestMatch& match, int ticks, auto beforeTick) {
            std::vector<std::vector<float>> states;
            std::vector<IUnit*> units;
            for (match.end.reset(); ticks > 0 && !match.end; ticks--)
            {
                beforeTick();
                match.sim.Tick();
                states.emplace_back();
                match.sim.GetContext().GetEntitySystem().GetActiveEntities(units);
                for (const IUnit* unit : units)
                    for (const float value : {unit->GetPosition().x, unit->GetPosition().z, unit->GetForward().x,
                                              unit->GetForward().y, unit->GetCurrentHealth()})
                        states.back().push_back(value);
            }
            return states;
        };
        const auto actAtTimes = [&] {
            for (int i = random.Next(15) == 0 ? 3 : 0; i > 0; i--) act();
        };
        play(first, 900, actAtTimes);
        first.sim.Restart({.battleId = "recorded", .seed = seed}, first.onEnd);
        const auto states = play(first, 20000, actAtTimes);
        ASSERT_TRUE(first.end);

        const AutoplaySimLog log = first.end->autoLog;
        for (TestMatch* match : {&first, &second})
        {
            match->sim.Restart({.battleId = "again", .autoLog = &log}, match->onEnd);
            const auto again = play(*match, 20000, [] {});
            EXPECT_TRUE(again == states) << "battle " << seed << " goes another way in tick "
                                         << std::ranges::mismatch(again, states).in1 - again.begin();
        }
    }
}

// Two heroes whose scripts answer the same event.
TEST(RepetitionTest, ScriptsAnswerInTheSameOrderAgain)
{
    struct Listener : HubListener
    {
        void HandleAttack(const AttackData& attack, float) { hurt.push_back(attack.targetHandle); }
        std::vector<EntityHandle> hurt;
    } listener;
    const LogicStepData hurt{.Data = DamageStepData{.DamageCalcType = data::DamageCalculationTypes::Custom,
                                                    .Target = data::EntityContextVariables::OwnerEntity,
                                                    .CustomValue = {.StaticValue = 1}}};
    PassiveData script;
    script.EventSteps[data::LogicEventTypes::OnSellHero] = {&hurt};
    TestMatch match;
    match.Start("level_1_1", {Team({"hero_tide_guard", "hero_thorn_archer"})});
    EventHub& hub = match.sim.GetContext().GetEventHub();
    AttackOperationResolvedEvent::RegisterListener<&Listener::HandleAttack>(hub, &listener);
    const auto& heroes = match.GetPlayer().GetAllHeroInfo();
    for (const auto& hero : heroes) hero->GetHeroSpawnInstance().GetPassives().AddInnate("test", &script);
    for (int run = 0; run < 2; run++)
    {
        std::vector<EntityHandle> deployed;
        match.GetPlayer().GetCurrency().GainCurrency(50);
        for (int i = 0; i < 2; i++)
        {
            ASSERT_TRUE(match.Deploy(i, {3 + i, 5}));
            deployed.push_back(heroes[i]->GetHeroSpawnInstance().GetEntityHandle());
        }
        HeroSummonStateChangedEvent::Fire(hub, *heroes[0], false, HeroSummonCause::Sold);
        EXPECT_EQ(std::exchange(listener.hurt, {}), deployed) << run;
        match.sim.Restart({}, match.onEnd);
    }
}

TEST_F(AutoplayTest, ACommandGivenAsTheWavesStartKeepsItsTime)
{
    while (!match.Controller().GetWaveStarted()) match.Run(0.05f);
    EXPECT_TRUE(match.Deploy(0, {3, 5}));
    const auto& commands = match.sim.GetContext().GetAutoplaySystem().GetLog().commands;
    EXPECT_EQ(commands.at(0).timestamp.stepId, "PRE_SPAWN_STEP");
    EXPECT_GE(commands.at(0).timestamp.stepTimeMs, 5000);
}

TEST_F(AutoplayTest, AnEnemyThatGetsThroughOnlyInTheReplayIsADivergence)
{
    Play();
    AutoplayLog log = match.end->autoLog;
    AutoplaySystem& autoplay = match.sim.GetContext().GetAutoplaySystem();
    for (const bool isAsBefore : {true, false})
    {
        if (!isAsBefore) log.commands.clear(); // nobody fights the enemies
        match.end.reset();
        match.sim.Restart({.battleId = "replay", .autoLog = &log}, match.onEnd);
        match.Run(400);
        EXPECT_EQ(autoplay.GetState(), isAsBefore ? AutoState::AutoplayActive : AutoState::AutoplayActiveAndDiverged);
    }
    autoplay.StopAutoPlay();
    EXPECT_EQ(autoplay.GetState(), AutoState::RecordingOnly);
}

TEST_F(AutoplayTest, ThePlayerMayTakeOver)
{
    Play();
    AutoplayLog log = match.end->autoLog;
    log.commands[0].tile = {0, 0};
    match.end.reset();
    match.sim.Restart({.battleId = "replay", .autoLog = &log}, match.onEnd);
    match.Run(4);
    AutoplaySystem& autoplay = match.sim.GetContext().GetAutoplaySystem();
    EXPECT_GT(autoplay.GetDirector().GetCommandsDiverged(), 1);
    EXPECT_EQ(TestLog::Lines("A recorded command can't be carried out").size(), 1u);
    EXPECT_TRUE(TestLog::Lines("Hero Purchase Failed").empty());
    autoplay.StopAutoPlay();
    EXPECT_EQ(autoplay.GetState(), AutoState::RecordingOnly);
    match.Run(400);
    ASSERT_TRUE(match.end);
    EXPECT_TRUE(match.end->battleLog.tookOverAuto);
    EXPECT_EQ(match.end->battleLog.playerLogs[0].heroDeploys, 0);
}
