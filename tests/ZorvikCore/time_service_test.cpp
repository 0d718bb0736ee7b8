#include "ZorvikCore/TimeService.h"
#include "tests/support/Support.h"

TEST(GameTime, FollowsTheServersClock)
{
    ManualClock clock(DateTime(2024, 1, 5, 12).Ticks());
    EXPECT_EQ(TimeService::UTCNow(), TimeService::DeviceUTCNow()); // no service yet

    auto* service = ServicesManager::Set<TimeService>(Make<TimeService>());
    EXPECT_EQ(TimeService::UTCNow(), TimeService::DeviceUTCNow());

    service->GetTimeOffset = [] { return TimeOffset{1, 0, 30, TimeSpan::FromSeconds(10)}; };
    EXPECT_EQ(TimeService::UTCNow(), DateTime(2024, 1, 6, 12, 29, 50));
    EXPECT_EQ(TimeService::UTCNow().Kind(), TimeKind::Utc);
    EXPECT_EQ(TimeService::Now().ToUtc(), TimeService::UTCNow());
    EXPECT_EQ(TimeService::GetUnixTimeStampUTCSeconds(TimeService::GetEpoch() + TimeSpan::FromSeconds(1.9)), 1);
}

struct Day : Object
{
    int count = 0;
    Day() { DailyRolloverEvent::RegisterListener<&Day::Begin>(this); }
    void Begin() { count++; }
};

TEST(GameTime, NoNewDayIsMissed)
{
    const DateTime evening(2024, 1, 5, 22);
    const auto tellTheOffset = [] { TimeOffsetChangedEvent::Fire({}); };
    const auto frames = [] {
        for (int i = 0; i < 3; i++) MainLoop::Frame();
    };
    ManualClock clock(evening.Ticks());
    ServicesManager::Set<TimeService>(Make<TimeService>());
    const auto day = Make<Day>();
    tellTheOffset();
    tellTheOffset();
    clock.Advance(7199);
    frames();
    EXPECT_EQ(day->count, 0);
    clock.Advance(1);
    frames();
    EXPECT_EQ(day->count, 1);

    // The device slept past midnight, and so did the clock for delays.
    clock.SetUtcTicks(evening.Ticks());
    tellTheOffset();
    clock.SetUtcTicks((evening + TimeSpan::FromHours(9)).Ticks());
    clock.Advance(60);
    frames();
    EXPECT_EQ(day->count, 2);

    // The service hears of the new day from the server first.
    clock.SetUtcTicks(evening.Ticks());
    tellTheOffset();
    clock.SetUtcTicks((evening + TimeSpan::FromHours(9)).Ticks());
    tellTheOffset();
    tellTheOffset();
    frames();
    EXPECT_EQ(day->count, 3);
}

TEST(GameTime, ShowsTheTimeLeft)
{
    using enum DynamicTimeDisplayMode;
    struct Case
    {
        int days;
        double seconds;
        DynamicTimeDisplayMode mode;
        const char* text;
    };
    const Case cases[] = {
        {1, 7384, Default, "1d 2h 3m"},
        {1, 0, Default, "1d 0m 0s"},
        {0, 306, Default, "5m 6s"},
        {0, 45, Default, "45s"},
        {0, 7230, Default, "2h 0m"},
        {0, 0, Default, ""},
        {1, 7380, TwoTimeComponents, "1d 2h"},
        {0, 12000, TwoTimeComponents, "3h 20m"},
        {1, 0, TwoTimeComponents, "1d 0m"},
        {0, 306, HideSeconds, "5m"},
        {0, 0, HideZeroSeconds, "0s"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TimeService::GetDynamicTimeLeft(TimeSpan::FromDays(c.days) + TimeSpan::FromSeconds(c.seconds), "{0}",
                                                  c.mode),
                  c.text);
    EXPECT_EQ(TimeService::GetDynamicTimeLeft(TimeSpan::FromSeconds(45), "Ends {0}"), "Ends 45s");
}
