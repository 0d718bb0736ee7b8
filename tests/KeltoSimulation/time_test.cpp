#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoSimulation/time/GameClock.h"
#include "KeltoSimulation/time/Ticker.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
struct Subscriber : ITimeStreamSubscriber
{
    explicit Subscriber(std::string& log, char letter) : heard(log), name(letter) {}

    void ProcessTime(float dt) override
    {
        heard += name;
        step = dt;
        time += dt;
        if (does) does();
    }

    std::string& heard;
    char name;
    std::function<void()> does;
    float step = 0;
    float time = 0;
};

struct CameraLog : HubListener
{
    explicit CameraLog(EventHub& hub) { ActionCamEvent::RegisterListener<&CameraLog::On>(hub, this); }
    void On(SkillHandle, bool begins, const EntityHandles& targets)
    {
        text += begins ? '0' + char(targets.size()) : '-';
    }

    std::string text;
};

class TimeStreamTest : public testing::Test
{
  protected:
    // Returns the subscribers that are called in the next tick.
    std::string Tick()
    {
        heard.clear();
        battle.Tick();
        return heard;
    }

    std::string heard;
    TestBattle battle;
    SimTimeSystem& time = battle.context.GetTimeSystem();
    Subscriber a{heard, 'a'}, b{heard, 'b'}, c{heard, 'c'}, d{heard, 'd'};
};
} // namespace

TEST(TickerTest, KeepsTheRemainder)
{
    // Ticks of 50 ms, at speeds 1 and 2.
    for (const float step : {0.05f, 0.1f})
    {
        Ticker ticker(0.3f);
        float time = 0;
        int ticks = 0;
        for (; time < 60; time += step) ticks += ticker.ProgressTimeAndGetTicks(step);
        EXPECT_NEAR(ticks, 200, 1) << step;
    }

    Ticker ticker(0.3f);
    EXPECT_EQ(ticker.ProgressTimeAndGetTicks(1), 3);
    EXPECT_NEAR(ticker.PercentToNextTick(), 1 / 3.0f, 1e-5f);
    ticker.Reset();
    EXPECT_EQ(ticker.ProgressTimeAndGetTicks(0.2f), 0);

    Ticker never(0);
    EXPECT_EQ(never.ProgressTimeAndGetTicks(5), 0);
    EXPECT_EQ(never.PercentToNextTick(), 0);
}

TEST(GameClockTest, FramesGiveWholeTicks)
{
    GameClock local(false), remote(true);
    std::vector<int> ticks;
    for (const double frame : {16, 16, 16, 16, 120, 16}) ticks.push_back(local.AdvanceAndGetTicks(frame));
    EXPECT_EQ(ticks, (std::vector{0, 0, 0, 1, 2, 1}));
    EXPECT_EQ(remote.AdvanceAndGetTicks(250), 2);
}

TEST_F(TimeStreamTest, StreamsAndTheirSubscribersTakeTurnsInTheirOrder)
{
    const TimeStreamHandle first = time.GenerateTimeStream(), second = time.GenerateTimeStream();
    time.Subscribe(c, second);
    time.Subscribe(b, first);
    time.Subscribe(a);
    EXPECT_EQ(Tick(), "abc");

    // A subscriber that is added during a tick gets its turn.
    b.does = [&] {
        if (d.time == 0) time.Subscribe(d, time.GenerateTimeStream());
        b.does = {};
    };
    EXPECT_EQ(Tick(), "abcd");

    // The subscribers of a stream that ends move to the main one.
    time.DestroyTimeStream(first);
    time.DestroyTimeStream(second);
    EXPECT_EQ(Tick(), "abcd");
    EXPECT_EQ(Tick(), "abcd");
    EXPECT_FLOAT_EQ(time.GetStreamTime(first), 0.1f);
    time.Unsubscribe(a);
    time.Subscribe(a, first);
    EXPECT_EQ(Tick(), "bcad");
}

TEST_F(TimeStreamTest, AFailureEndsTheTurnOfItsStreamOnly)
{
    const TimeStreamHandle other = time.GenerateTimeStream();
    for (Subscriber* subscriber : {&a, &b}) time.Subscribe(*subscriber);
    time.Subscribe(c, other);
    a.does = [] { throw std::runtime_error("a"); };
    EXPECT_EQ(Tick(), "ac");
    EXPECT_EQ(TestLog::Lines("Exception in SimTimeSystems.ProcessStreams").size(), 1u);
    EXPECT_EQ(time.GetStreamTime(MAIN_SIM_HANDLE), 0);
    a.does = {};
    EXPECT_EQ(Tick(), "abc");
}

TEST_F(TimeStreamTest, EverythingRunsAtTheSpeedOfTheGame)
{
    time.Subscribe(a);
    battle.time.speed = 2;
    battle.Tick(10);
    EXPECT_EQ(a.step, 0.1f);
    EXPECT_NEAR(time.ElapsedSimTime(), 1, 1e-5f);
    EXPECT_EQ(time.GetCurFrame(), 10u);

    battle.time.preference = TickModePreferences::SlowMo;
    Tick();
    EXPECT_FLOAT_EQ(a.step, 0.005f);
    battle.time.preference = TickModePreferences::Paused;
    EXPECT_EQ(Tick(), "");
    battle.time.preference = TickModePreferences::Normal;
    battle.time.speed = 0; // is ignored
    Tick();
    EXPECT_EQ(a.step, 0.1f);
}

TEST_F(TimeStreamTest, AnAbilityOnCameraGoesOnWhileTheOthersAreSlow)
{
    CameraLog camera(battle.context.GetEventHub());
    TestUnit hero(EntityType::Hero);
    battle.Enter(hero, {});
    const TimeStreamHandle heroStream = time.GenerateTimeStream(), abilityStream = time.GenerateTimeStream();
    time.Subscribe(a);
    time.Subscribe(b, heroStream);
    time.Subscribe(c, abilityStream);
    EventHub& hub = battle.context.GetEventHub();
    const SkillHandle ability(1);
    const SkillContextHandle execution(1), another(2);
    const auto begin = [&] {
        time.SetIsolationTrigger({execution, ability, hero.GetEntityHandle(), 1}, {heroStream, abilityStream});
    };

    begin();
    ActionTargetingCompleteEvent::Fire(hub, ability, another, {});
    EXPECT_FALSE(time.InSlowMo());
    ActionTargetingCompleteEvent::Fire(hub, ability, execution, {hero.GetEntityHandle()});
    Tick();
    EXPECT_FLOAT_EQ(a.step, 0.005f);
    EXPECT_EQ(b.step, 0.05f);
    EXPECT_EQ(c.step, 0.05f);
    ActionCastEvent::Fire(hub, ability, execution);
    battle.Tick(19);
    EXPECT_TRUE(time.InSlowMo());
    battle.Tick(2); // slow motion lasts a second
    EXPECT_FALSE(time.InSlowMo());
    EXPECT_EQ(camera.text, "1");

    // This time, the targets come late; the next time, the ability is interrupted.
    begin();
    battle.Tick(4);
    EXPECT_EQ(camera.text, "1-");
    ActionTargetingCompleteEvent::Fire(hub, ability, execution, {});
    EXPECT_FALSE(time.InSlowMo());
    begin();
    ActionTargetingCompleteEvent::Fire(hub, ability, execution, {});
    ActionInterruptedEvent::Fire(hub, ability, execution);
    EXPECT_FALSE(time.InSlowMo());
    EXPECT_EQ(camera.text, "1-0-");
    EXPECT_TRUE(time.GetAlteredStreams().empty());
}

TEST_F(TimeStreamTest, TheCombatBeginsWithTheFirstStepOfEachStart)
{
    const data::LevelCombatControllerDataT row;
    const auto advance = [&](const std::string& step) {
        CombatStepAdvancedEvent::Fire(battle.context.GetEventHub(), row, 0, step, PlayerHandle(1));
    };
    battle.Tick(2);
    advance("2");
    EXPECT_FALSE(time.TryGetElapsedSimTimeAtCombatStart());
    advance("1");
    battle.Tick(2);
    advance("1");
    EXPECT_FLOAT_EQ(time.TryGetElapsedSimTimeAtCombatStart().value(), 0.1f);

    LevelRestartedEvent::Fire(battle.context.GetEventHub());
    EXPECT_FALSE(time.TryGetElapsedSimTimeAtCombatStart());
    EXPECT_EQ(time.GetCurFrame(), 0u);
    EXPECT_EQ(time.GetMainTimeStreamElapsedMs(), 200);
}
