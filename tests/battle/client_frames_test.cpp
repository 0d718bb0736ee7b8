// Frames of the simulation, and what the client makes of them.
#include "SimUpdateDataTypes/Frames.h"
#include "SimUpdateDataTypes/Quantization.h"
#include "battle/client/ClientPredictedInt.h"
#include "battle/client/ClientSimEventForwarder.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/ClientUpdateBuffer.h"
#include "battle/client/Positions.h"
#include "battle/client/TimeStreams.h"
#include "engine/scene/Engine.h"
#include "shell/NetworkLogService.h"
#include "tests/support/SampleGameData.h"
#include "tests/support/Support.h"
#include <cmath>

using namespace battle;
using namespace frames;
using sim::EntityHandle;

static const EntityHandle goblin(5), hero(6);

static SimUpdateFrameT Frame(std::uint32_t number)
{
    SimUpdateFrameT frame;
    frame.FrameNumber = number;
    frame.GameInfoItem.SimState = GameSimState::Running;
    frame.GameTimeInfoItem.MainSimStream = {sim::MAIN_SIM_HANDLE, 0.05f * static_cast<float>(number)};
    return frame;
}

static SimUpdateFrameT WithPosition(SimUpdateFrameT frame, EntityHandle unit, Vec2 place)
{
    const auto [x, z] = QuantizeXzPos(place);
    frame.UnitPositionChangedEventDataItems.Add() = {unit, x, z};
    return frame;
}

static SimUpdateFrameT FirstFrame()
{
    SimUpdateFrameT frame = Frame(1);
    auto& enemy = frame.EnemySpawnInitDataItems.Add();
    enemy.UnitId = "goblin";
    enemy.EntityHandle = goblin;
    enemy.InitialPos = {2, 0, 5};
    auto& spawned = frame.HeroSpawnInitDataItems.Add();
    spawned.EntityHandle = hero;
    spawned.TileXCoord = 3;
    spawned.TileYCoord = 7;
    spawned.SpawnFacing = FbFacing::EAST;
    return frame;
}

static MapOfPlayer Meadow(bool isMirrored = false)
{
    static const SampleGameData gameData;
    MapOfPlayer view{.map = sim::MapData::Load("mapdata-map_meadow", gameData)};
    if (isMirrored) view = {view.map->GetMirrored(), {view.map->GetSize().x}};
    return view;
}

static void ExpectNear(Vec3 a, Vec3 b)
{
    EXPECT_LT(Distance(a, b), 0.01f) << a.ToText() << " instead of " << b.ToText();
}

TEST(ClientFrames, OnlyWhatChangedIsNew)
{
    UpdateState state;
    const MapOfPlayer view = Meadow();
    state.BuildFromUpdate(FirstFrame(), view);
    ASSERT_EQ(state.EnemyStateData.size(), 1u);
    ASSERT_EQ(state.DeployedHeroState.size(), 1u);
    ExpectNear(state.EnemyStateData[0].State.Pos, {2, 0, 5});
    ExpectNear(state.DeployedHeroState[0].State.Pos, view.map->ComputeTileWorldPos({3, 7}));
    ExpectNear(state.DeployedHeroState[0].State.Rot * Vec3{0, 0, 1}, {1, 0, 0});

    SimUpdateFrameT next = WithPosition(Frame(2), goblin, {1, 4});
    next.UnitStatsChangedEventDataItems.Add() = {goblin, {-1, 80}};
    next.PlayerFrameStateItems.Add() = {sim::PlayerHandle(1), 0.5f, 7, 10, -1, -1, -1, 0};
    state.BuildFromUpdate(next, view);
    next = Frame(3);
    next.UnitStatsChangedEventDataItems.Add() = {goblin, {60, -1}};
    next.PlayerFrameStateItems.Add() = {sim::PlayerHandle(1), -1, 8, -1, 4, -1, -1, -1};
    state.BuildFromUpdate(next, view);
    ExpectNear(state.EnemyStateData[0].State.Pos, {1, 0, 4});
    EXPECT_EQ(state.EnemyStateData[0].State.UnitStats.CurHp, 60);
    EXPECT_EQ(state.EnemyStateData[0].State.UnitStats.MaxHp, 80);
    EXPECT_EQ(state.PlayerState[0].DeploymentPoints, 8);
    EXPECT_EQ(state.PlayerState[0].Health, 10);
    EXPECT_EQ(state.PlayerState[0].DeployCap, 4);
    EXPECT_FLOAT_EQ(state.PlayerState[0].NextDeploymentPointPercent, 0.5f);

    // An enemy that comes and goes within one frame is left out.
    next = WithPosition(Frame(4), goblin, {0, 0});
    next.UnitLeftPlayEventDataItems.Add() = {goblin};
    state.BuildFromUpdate(next, view);
    EXPECT_TRUE(state.EnemyStateData.empty());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(ClientFrames, NonsensicalRecordsFromAServerAreSkipped)
{
    UpdateState state;
    SimUpdateFrameT frame = FirstFrame();
    frame.EnemySpawnInitDataItems.Add().UnitId = "nobody";
    frame.EnemySpawnInitDataItems.Add().EntityHandle = goblin; // a second one with this handle
    frame.HeroSpawnInitDataItems.Add().SpawnFacing = static_cast<FbFacing>(77);
    frame.HeroAbilStateChangedEventDataItems.Add().EntityHandle = goblin;
    frame.HeroAbilStateChangedEventDataItems.Add() = {hero, {static_cast<AbilState>(77), true}};
    auto& activity = frame.UnitActivityStateChangedEventDataItems.Add();
    activity.EntityHandle = hero;
    activity.ActivityState.ActivityState = static_cast<UnitViewActivityState>(77);
    state.BuildFromUpdate(frame, Meadow());
    EXPECT_EQ(state.DeployedHeroState[0].State.ActivityData.ActivityState, UnitViewActivityState::Idle);
    EXPECT_FALSE(state.DeployedHeroState[0].AbilState.ReadyWithTargets);
    EXPECT_EQ(state.EnemyStateData.size(), 1u);
    EXPECT_EQ(state.DeployedHeroState.size(), 1u);
    EXPECT_EQ(state.BaseFrame.HeroSpawnInitDataItems.size(), 1u);
    EXPECT_EQ(TestLog::Get().lines.size(), 6u) << TestLog::Complaints();
}

TEST(ClientFrames, TheSecondPlayerOfAMatchSeesAllFromTheOtherSide)
{
    const MapOfPlayer view = Meadow(true), other = Meadow();
    UpdateState state;
    SimUpdateFrameT frame = WithPosition(FirstFrame(), goblin, {2, 4});
    frame.UnitRotationChangedEventDataItems.Add() = {goblin, QuantizeHeadingToYAxisRot({1, 0, 0})};
    frame.CurrencyProjectileEventDataItems.Add().SourcePos = {1, 2, 3};
    state.BuildFromUpdate(frame, view);
    ExpectNear(state.EnemyStateData[0].State.Pos, {-2, 0, 4});
    EXPECT_LT((state.EnemyStateData[0].State.Rot * Vec3{0, 0, 1}).x, -0.99f);
    const int column = view.map->GetSize().x - 1 - 3;
    EXPECT_EQ(state.BaseFrame.HeroSpawnInitDataItems[0].TileXCoord, column);
    EXPECT_EQ(state.BaseFrame.HeroSpawnInitDataItems[0].SpawnFacing, FbFacing::WEST);
    // The hero is as high as its tile.
    const Vec3 there = other.map->ComputeTileWorldPos({3, 7});
    ExpectNear(state.DeployedHeroState[0].State.Pos, {-there.x, there.y, there.z});
    ExpectNear(state.BaseFrame.CurrencyProjectileEventDataItems[0].SourcePos, {-1, 2, 3});

    const auto paths = view.map->BuildPaths(""), before = other.map->BuildPaths("");
    ASSERT_EQ(paths.size(), before.size());
    EXPECT_EQ(paths[0].Points.front().x, -before[0].Points.front().x);
    EXPECT_EQ(paths[0].Points.front().z, before[0].Points.front().z);
}

TEST(ClientFrames, UnitsMoveSmoothlyAndEventsFireOnce)
{
    SimUpdateInterpolator between;
    UpdateState shown;
    SimUpdateFrameT second = WithPosition(Frame(2), goblin, {4, 5});
    second.UnitEvadeEventDataItems.Add() = {goblin};
    EXPECT_FALSE(between.Init(second, second));
    ASSERT_TRUE(between.Init(FirstFrame(), second));
    for (const auto& [share, x] : {std::pair{0.0f, 2.0f}, {0.5f, 3.0f}, {1.7f, 4.0f}, {std::nanf(""), 4.0f}})
    {
        between.PopulateLerpFrame(share, shown);
        ExpectNear(shown.EnemyStateData[0].State.Pos, {x, 0, 5});
        EXPECT_EQ(shown.BaseFrame.EnemySpawnInitDataItems.size(), share == 0 ? 1u : 0u);
        EXPECT_TRUE(shown.BaseFrame.UnitEvadeEventDataItems.empty());
    }
    between.AdvanceUpdateData(Frame(3));
    between.PopulateLerpFrame(0.1f, shown);
    EXPECT_EQ(shown.BaseFrame.UnitEvadeEventDataItems.size(), 1u);
    between.PopulateLerpFrame(0.2f, shown);
    EXPECT_TRUE(shown.BaseFrame.UnitEvadeEventDataItems.empty());
}

// --- pacing

class ClientFramePace : public testing::Test
{
  protected:
    ClientUpdateBuffer buffer{false};
    UpdateState shown;

    ClientFramePace() { ServicesManager::Set<NetworkLogService>(Make<NetworkLogService>()); }

    void Push(std::uint32_t first, std::uint32_t last, bool ends = false)
    {
        SimUpdateFramesT batch;
        FrameWriter writer;
        for (std::uint32_t i = first; i <= last; i++)
        {
            SimUpdateFrameT frame = Frame(i);
            if (ends && i == last) frame.GameInfoItem.SimState = GameSimState::GameOver;
            const Bytes bytes = writer.Write(frame);
            batch.Updates.Add().SerializedData.assign(bytes.begin(), bytes.end());
        }
        buffer.PushUpdateData(writer.Write(batch));
    }

    // Advances the time, and returns the numbers of the frames that are shown.
    std::vector<std::uint32_t> Show(float dt)
    {
        buffer.Tick(dt);
        std::vector<std::uint32_t> numbers;
        while (buffer.TryGetNextInterpolatedFrame(shown)) numbers.push_back(shown.BaseFrame.FrameNumber);
        return numbers;
    }
};

using Numbers = std::vector<std::uint32_t>;

TEST_F(ClientFramePace, FollowsTheSimulationAndHurriesWhenItIsBehind)
{
    Push(1, 1);
    EXPECT_EQ(Show(0.05f), Numbers{});
    Push(2, 3);
    EXPECT_EQ(Show(0.025f), (Numbers{1, 1}));
    EXPECT_NEAR(shown.MainTimeStreamState.ElapsedTime, 0.075f, 1e-4f);
    EXPECT_EQ(Show(0.025f), Numbers{2});
    EXPECT_EQ(Show(0.065f), Numbers{2}); // there is no further frame: the battle stands still
    EXPECT_NEAR(shown.MainTimeStreamState.ElapsedTime, 0.15f, 1e-4f);
    Push(4, 6);
    EXPECT_EQ(Show(0.025f), Numbers{3}); // 1.5 times as fast, as three are waiting
    EXPECT_NEAR(shown.MainTimeStreamState.ElapsedTime, 0.1875f, 1e-4f);
    Push(7, 30);
    EXPECT_EQ(Show(0.01f).size(), 25u); // each of them, with its events
    EXPECT_EQ(shown.BaseFrame.FrameNumber, 28u);
}

TEST_F(ClientFramePace, NeedsEveryFrameInOrder)
{
    Push(1, 2);
    Push(2, 2);
    Push(4, 5);
    EXPECT_EQ(buffer.GetLastFrameReceived(), 2u);
    Push(3, 3);
    EXPECT_EQ(buffer.GetLastFrameReceived(), 3u);
    const std::uint8_t rubbish[] = {1, 2, 3};
    EXPECT_THROW(buffer.PushUpdateData(rubbish), std::invalid_argument);
}

TEST_F(ClientFramePace, ShowsTheLastFrameWholeAndStartsOver)
{
    EXPECT_EQ(buffer.MsSinceLastSimFrameReceived(), -1);
    Push(1, 3, true);
    while (buffer.GetState() != ClientUpdateBuffer::State::Done) ASSERT_FALSE(Show(0.02f).empty());
    EXPECT_EQ(shown.BaseFrame.FrameNumber, 3u);
    EXPECT_EQ(shown.BaseFrame.GameInfoItem.SimState, GameSimState::GameOver);
    EXPECT_TRUE(Show(1).empty());
    buffer.Reset();
    Push(1, 2);
    EXPECT_EQ(Show(0), (Numbers{1, 1}));
    EXPECT_TRUE(buffer.FirstSimFrameReceived());
}

// --- events

namespace
{
struct Listener : Object
{
    std::vector<int> amounts;
    std::vector<float> deltas;

    Listener()
    {
        ClientUnitDamagedEvent::RegisterListener<&Listener::OnDamaged>(this);
        TimeStreamAdvancedEvent::RegisterListener<&Listener::OnTime>(this);
    }

    void OnDamaged(const UnitDamagedEventDataT& damage)
    {
        amounts.push_back(damage.DamageAmount);
        if (damage.DamageAmount == 1) throw std::runtime_error("a fault");
    }

    void OnTime(const DeltaTimeContainer& times)
    {
        deltas = {times.GetDeltaTime(sim::MAIN_SIM_HANDLE), times.GetDeltaTime(sim::TimeStreamHandle(4))};
    }
};
} // namespace

TEST(ClientEvents, AFaultyListenerMissesNothingAndIsReportedOnce)
{
    Listener listener;
    SimUpdateFrameT frame = Frame(1);
    for (const int amount : {1, 2, 3}) frame.UnitDamagedEventDataItems.Add().DamageAmount = amount;
    ForwardEvents(frame);
    EXPECT_EQ(listener.amounts, (std::vector{1, 2, 3}));
    const auto failed = TestLog::Lines("Client Event Failed");
    ASSERT_EQ(failed.size(), 1u);
    EXPECT_EQ(failed[0].Field("updateType"), "frames.UnitDamagedEventDataT");
    EXPECT_EQ(failed[0].Field("gameplayLevelData"), "n/a");
}

TEST(ClientEvents, EachTimeStreamHasItsOwnPace)
{
    Listener listener;
    TimeStreamNotifier time;
    UpdateState state;
    state.MainTimeStreamState.ElapsedTime = 1;
    state.AlteredTimestreamState.Add() = {sim::TimeStreamHandle(4), 9};
    time.ProcessUpdate(state);
    EXPECT_EQ(listener.deltas, (std::vector{1.0f, 1.0f})); // a new stream starts with the step of the main one
    state.MainTimeStreamState.ElapsedTime = 1.25f;
    state.AlteredTimestreamState[0].ElapsedTime = 9.5f;
    time.ProcessUpdate(state);
    EXPECT_EQ(listener.deltas, (std::vector{0.25f, 0.5f}));
}

TEST(ClientEvents, NoTimePassesWithAFrameThatTellsNonsense)
{
    Listener listener;
    TimeStreamNotifier time;
    const auto show = [&](float main, float altered) {
        UpdateState state;
        state.MainTimeStreamState.ElapsedTime = main;
        state.AlteredTimestreamState.Add() = {sim::TimeStreamHandle(4), altered};
        time.ProcessUpdate(state);
        return listener.deltas;
    };
    show(1, 1);
    for (const float nonsense : {1e30f, INFINITY, -INFINITY, NAN})
    {
        EXPECT_EQ(show(nonsense, nonsense), (std::vector{0.0f, 0.0f})) << nonsense;
        EXPECT_EQ(show(2, 2), (std::vector{0.0f, 0.0f})) << nonsense;
        EXPECT_EQ(show(2.5f, 3), (std::vector{0.5f, 1.0f})) << nonsense;
    }
}

TEST(ClientPrediction, CountsAtOnceUntilTheReplyComes)
{
    ClientPredictedInt points;
    points.ProvideLatestServerValue(10);
    points.AddChange(7, -4);
    points.AddChange(7, -4);
    EXPECT_EQ(points.GetValue(), 6);
    points.ProvideLatestServerValue(6);
    points.UndoChange(8);
    EXPECT_EQ(points.GetValue(), 2);
    points.UndoChange(7);
    EXPECT_EQ(points.GetValue(), 6);
}

TEST(Positions, AFollowerStaysWhereItsTargetWas)
{
    auto engine = Make<engine::Engine>();
    engine::SceneObject* unit = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("unit"));
    unit->SetPosition({3, 0, 0});
    unit->SetRotation(Quat::LookRotation({1, 0, 0}));
    TargetingInfo inWorld, alongIt;
    EXPECT_EQ(inWorld.GetPosition(), Vec3());
    EXPECT_FALSE(inWorld.IsValid());
    {
        TransformMarker marker(unit);
        inWorld.Init(marker, {0, 1, 0});
        alongIt.Init(marker, {0, 0, 1}, TargetingInfo::Axes::Own);
        ExpectNear(inWorld.GetPosition(), {3, 1, 0});
        ExpectNear(alongIt.GetPosition(), {4, 0, 0});
        unit->SetPosition({4, 0, 0});
        marker.Expire();
        unit->SetPosition({9, 0, 0}); // the unit has been reused
        marker.Refresh();
        ExpectNear(marker.GetPosition(), {9, 0, 0});
    }
    engine::DestroyNow(unit);
    ExpectNear(inWorld.GetPosition(), {4, 1, 0});
    ExpectNear(alongIt.GetPosition(), {5, 0, 0});
    engine->Close();
}
