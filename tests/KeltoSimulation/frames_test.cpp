#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/Quantization.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"
#include <map>

using namespace sim;

namespace
{
// Knows of a battle only what its frames tell.
struct View : ISimListener
{
    struct Unit
    {
        Vec2 position;
        frames::UnitStatsT stats;
    };

    void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> bytes) override
    {
        numbers.clear();
        frames::SimUpdateFramesT batch;
        ASSERT_TRUE(frames::ReadFrame(bytes, batch));
        for (const auto& update : batch.Updates)
        {
            ASSERT_TRUE(frames::ReadFrame(update.SerializedData, frame));
            numbers.push_back(frame.FrameNumber);
            Show();
        }
        EXPECT_EQ(frame.FrameNumber, frameNumber);
    }

    void Show()
    {
        for (const auto& spawned : frame.HeroSpawnInitDataItems) units[spawned.EntityHandle.GetId()] = {};
        for (const auto& spawned : frame.EnemySpawnInitDataItems) units[spawned.EntityHandle.GetId()] = {};
        for (const auto& moved : frame.UnitPositionChangedEventDataItems)
            units.at(moved.EntityHandle.GetId()).position = frames::UnquantizeXzPos(moved.X, moved.Z);
        for (const auto& changed : frame.UnitStatsChangedEventDataItems)
        {
            frames::UnitStatsT& stats = units.at(changed.EntityHandle.GetId()).stats;
            if (changed.UnitStats.CurHp >= 0) stats.CurHp = changed.UnitStats.CurHp;
            if (changed.UnitStats.MaxHp >= 0) stats.MaxHp = changed.UnitStats.MaxHp;
        }
        for (const auto& left : frame.UnitLeftPlayEventDataItems) units.erase(left.EntityHandle.GetId());
        for (const auto& player : frame.PlayerFrameStateItems)
        {
            if (player.Health >= 0) health = player.Health;
            if (player.DeploymentPoints >= 0) points = player.DeploymentPoints;
        }
    }

    frames::SimUpdateFrameT frame; // the latest
    std::vector<std::uint32_t> numbers;
    std::map<std::uint32_t, Unit> units;
    int health = 0;
    int points = 0;
};

struct FramesTest : testing::Test
{
    void Begin(const EnvSettings& settings)
    {
        sim = std::make_unique<GameSim>(gameData, abTests, settings);
        SimInitData data{.levelId = "level_1_1", .players = {{.playerId = "me"}}};
        for (const char* hero : {"hero_tide_guard", "hero_thorn_archer"})
        {
            data.players[0].heroes.push_back(HeroUtility::CreateFake(hero, 1, 0, 1, 1));
            data.players[0].heroes.back().HeroUniqueId = Hero(data.players[0].heroes.size());
        }
        const SimInitResultData battle = sim->Init(data);
        ASSERT_TRUE(battle.success);
        player = battle.playerInitData[0].playerHandle;
        sim->SubscribeToViewUpdates(player, view);
        sim->Start(start, onEnd);
    }

    void SetUp() override { Begin({.TimeSettings = time}); }

    static HeroUniqueId Hero(std::size_t number) { return HeroUniqueId(std::to_string(number)); }

    void Push(frames::SimInputFrameT commands, std::uint32_t number)
    {
        commands.FrameNumber = number;
        commands.PlayerInputInfoItem.PlayerHandle = player;
        sim->PushInputFrame(writer.Write(commands));
    }

    static frames::SimInputFrameT Deploy(std::size_t hero, Int2 tile)
    {
        frames::SimInputFrameT commands;
        commands.PurchaseHeroInputItems.Add() = {static_cast<std::uint32_t>(hero), Hero(hero), tile.x, tile.y,
                                                 frames::FbFacing::NORTH};
        return commands;
    }

    void ExpectSameBattle()
    {
        std::vector<IUnit*> units;
        sim->GetContext().GetEntitySystem().GetActiveEntities(units);
        ASSERT_EQ(view.units.size(), units.size());
        for (const IUnit* unit : units)
        {
            const View::Unit& shown = view.units.at(unit->GetEntityHandle().GetId());
            EXPECT_NEAR(shown.position.x, unit->GetPosition().x, 0.002f);
            EXPECT_NEAR(shown.position.y, unit->GetPosition().z, 0.002f);
            EXPECT_EQ(shown.stats.CurHp, std::ceil(unit->GetCurrentHealth()));
            EXPECT_EQ(shown.stats.MaxHp, std::ceil(unit->GetMaxHealth()));
        }
        const Player& me = sim->GetContext().GetSimController().GetPlayer(player);
        EXPECT_EQ(view.health, me.GetHealth());
    }

    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    View view;
    PlayerHandle player;
    frames::FrameWriter writer;
    const BattleStart start{.battleId = "battle", .seed = 7};
    const GameSim::EndCallback onEnd = [this](const BattleEndData& data) { end = data; };
    std::optional<BattleEndData> end;
    std::unique_ptr<GameSim> sim;
};
} // namespace

TEST_F(FramesTest, TellTheWholeBattle)
{
    for (int battle = 0; battle < 2; battle++)
    {
        std::size_t most = 0;
        Push(Deploy(1, {8, 4}), battle + 1);
        for (int tick = 1; tick < 20000 && !end; tick++)
        {
            sim->Tick();
            EXPECT_EQ(view.numbers, std::vector<std::uint32_t>(1, tick));
            ExpectSameBattle();
            ASSERT_FALSE(HasFailure()) << "in tick " << tick;
            most = std::max(most, view.units.size());
        }
        ASSERT_TRUE(end);
        EXPECT_GT(most, 2u);
        EXPECT_EQ(view.frame.SimEndEventDataItems.size(), 1u);
        EXPECT_EQ(view.frame.GameInfoItem.SimState, frames::GameSimState::GameOver);
        EXPECT_EQ(view.health, end->battleLog.playerLogs[0].keltoHealth);
        end.reset();
        sim->Restart(start, onEnd);
    }
}

TEST_F(FramesTest, AFailingCommandEndsItsFrameOnly)
{
    frames::SimInputFrameT commands = Deploy(1, {8, 4});
    commands.SellHeroInputItems.Add() = {.HeroUniqueId = Hero(7)};
    commands.UseHeroAbilInputItems.Add() = {.RequestId = 5, .HeroUniqueId = Hero(1)};
    commands.TileTargetQueryInputItems.Add() = {.RequestId = 6, .TilePosX = 8, .TilePoxY = 4};
    Push(commands, 1);
    Push(Deploy(2, {7, 4}), 1); // came twice
    Push(Deploy(2, {7, 4}), 3); // too early
    frames::SimInputFrameT query;
    query.TileTargetQueryInputItems.Add() = {.RequestId = 7, .TilePosX = 8, .TilePoxY = 4};
    Push(query, 2);
    sim->Tick();

    EXPECT_EQ(TestLog::Lines("Failed to process input").size(), 1u);
    const auto& answers = view.frame.GenericRpcResponseItems;
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_EQ(answers[0].RequestId, 1u);
    EXPECT_TRUE(answers[0].Success);
    EXPECT_EQ(answers[1].RequestId, 5u);
    EXPECT_FALSE(answers[1].Success);
    const auto& queries = view.frame.TargetQueryRpcResponseItems;
    ASSERT_EQ(queries.size(), 2u);
    EXPECT_TRUE(queries[0].Entities.empty());
    ASSERT_EQ(queries[1].Entities.size(), 1u);
    EXPECT_TRUE(view.units.contains(queries[1].Entities[0].GetId()));

    EXPECT_THROW(sim->PushInputFrame(std::vector<std::uint8_t>(40, 3)), std::invalid_argument);
    sim->Tick();
    EXPECT_TRUE(view.frame.GenericRpcResponseItems.empty());
}

TEST_F(FramesTest, NobodyCheatsInAMatch)
{
    for (const bool isHostedRemotely : {false, true})
    {
        Begin({.TimeSettings = time, .IsHostedRemotely = isHostedRemotely});
        sim->Tick();
        const int points = view.points;
        frames::SimInputFrameT commands;
        commands.AddCurrencyInputItems.Add() = {3};
        Push(commands, 1);
        sim->Tick();
        EXPECT_EQ(view.points, isHostedRemotely ? points : points + 3);
    }
}

TEST_F(FramesTest, MissingOnesAreSentAgain)
{
    SimViewDataCollector& frames = sim->GetContext().GetSimViewCollectionSystem();
    for (int i = 0; i < 9; i++) sim->Tick();
    frames.RequestFrames(view, 7);
    sim->Tick();
    EXPECT_EQ(view.numbers, (std::vector<std::uint32_t>{7, 8, 9, 10}));
    sim->Tick();
    EXPECT_EQ(view.numbers, std::vector<std::uint32_t>{11});

    for (int i = 11; i < 301; i++) sim->Tick(); // 300 are kept
    frames.RequestFrames(view, 3);
    sim->Tick();
    EXPECT_EQ(view.numbers.size(), 300u);
    EXPECT_EQ(view.numbers[0], 3u);
    frames.RequestFrames(view, 3);
    sim->Tick();
    EXPECT_EQ(TestLog::Lines("Cannot request more frames than recorded history size").size(), 1u);
    EXPECT_EQ(view.frame.FrameNumber, 302u);
}

TEST_F(FramesTest, EffectsFollowUnitsUntilTheyAreStopped)
{
    Push(Deploy(1, {8, 4}), 1);
    sim->Tick();
    const EntityHandle hero(view.units.begin()->first);
    SimViewDataCollector& frames = sim->GetContext().GetSimViewCollectionSystem();
    const SimVfxCallHandle burn =
        frames.StartVfx({.assetAddress = "vfx-burn", .binding = VfxEntityBinding{.entityHandle = hero}});
    const SimVfxCallHandle smoke = frames.StartVfx({.assetAddress = "vfx-smoke", .position = {1, 2, 3}});
    EXPECT_NE(burn, smoke);
    frames.StopVfx({});
    sim->Tick();
    const auto& started = view.frame.VfxStartDataItems;
    ASSERT_EQ(started.size(), 2u);
    EXPECT_EQ(started[0].AssetAddress, "vfx-burn");
    EXPECT_EQ(started[0].EntityBinding.value().EntityHandle, hero);
    EXPECT_FALSE(started[1].EntityBinding);
    EXPECT_EQ(started[1].TransformInfo.Pos, Vec3(1, 2, 3));
    EXPECT_TRUE(view.frame.VfxStopDataItems.empty());

    frames.StopVfx(burn);
    sim->Tick();
    EXPECT_TRUE(view.frame.VfxStartDataItems.empty());
    ASSERT_EQ(view.frame.VfxStopDataItems.size(), 1u);
    EXPECT_EQ(view.frame.VfxStopDataItems[0].SimVfxCallHandle, burn);
}

TEST_F(FramesTest, AReportTellsTheirSizes)
{
    Begin({.TimeSettings = time, .ProduceSimUpdaterReport = true});
    Push(Deploy(1, {8, 4}), 1);
    for (int i = 0; i < 200; i++) sim->Tick();
    sim->ForceEndSim(BattleEndReason::Quit, {});
    const auto sizes = TestLog::Lines("data report: tag averages");
    ASSERT_EQ(sizes.size(), 1u);
    const float size = std::stof(sizes[0].Field("Unit Pos Changed"));
    EXPECT_TRUE(size > 8 && size < 40) << size;
    const float total = std::stof(TestLog::Lines("data report: average update total").at(0).Field("bytes"));
    EXPECT_TRUE(total > 100 && total < 1000) << total;
}
