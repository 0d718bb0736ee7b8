#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "tests/support/Support.h"

namespace
{
// The game's clock stands where the test says.
class Timespans : public testing::Test
{
  protected:
    ManualClock clock;

    Timespans() { ServicesManager::Set<TimeService>(Make<TimeService>()); }

    void SetNow(DateTime now) { clock.Advance((now - DateTime::UtcNow()).TotalSeconds()); }

    static TimespanRow Row(const char* start, const char* end)
    {
        auto row = std::make_shared<data::TimespanDataT>();
        row->StartDate = start;
        row->EndDate = end;
        return row;
    }
};

DateTime Utc(int day, int hour, int minute = 0)
{
    return {2024, 1, day, hour, minute, 0, TimeKind::Utc}; // the seventh is a Sunday
}
} // namespace

TEST_F(Timespans, AreOpenFromTheirFirstMomentToTheirLast)
{
    const struct
    {
        const char *start, *end;
        DateTime now;
        bool isActive;
        DateTime next;
    } cases[] = {{"20240105", "20240106", Utc(4, 12), false, Utc(5, 0)},
                 {"20240105", "20240106", Utc(5, 0), true, Utc(6, 0)},
                 {"20240105", "20240106-18", Utc(6, 17), true, Utc(6, 18)},
                 {"20240105", "20240106", Utc(6, 1), false, DateTime::Max()},
                 {"saturday-20", "sunday-6", Utc(6, 19, 59), false, Utc(6, 20)},
                 {"Saturday-20", "SUNDAY-6", Utc(7, 5, 59), true, Utc(7, 6)},
                 {"saturday-20", "sunday-6", Utc(7, 6), false, Utc(8, 0)},
                 {"monday", "monday", Utc(8, 0), false, Utc(9, 0)},
                 {"20240105", "monday", Utc(6, 0), false, DateTime::Max()},
                 {"20240105", "2024010x", Utc(6, 0), false, DateTime::Max()}};
    for (const auto& c : cases)
    {
        SetNow(c.now);
        DateTime next;
        EXPECT_EQ(TimeSpanHelper::IsTimespanActive(Row(c.start, c.end), &next), c.isActive) << c.start << c.end;
        EXPECT_EQ(next, c.next) << c.start << " " << c.end << " " << next.ToText();
    }
    EXPECT_EQ(TestLog::Lines("invalid timespan").size(), 2u);
}

TEST_F(Timespans, SeveralReportTheEarliestChange)
{
    SetNow(Utc(6, 0));
    DateTime next;
    EXPECT_FALSE(
        TimeSpanHelper::IsAnyTimespanActive({Row("20240108", "20240109"), Row("20240120", "20240121")}, &next));
    EXPECT_EQ(next, Utc(8, 0));
}

TEST_F(Timespans, ComeAgainNextWeekAndLastAsLongAsTheySay)
{
    SetNow(Utc(8, 18)); // Monday, an hour too late
    const auto next = TimeSpanHelper::TryGetNextTimeSpanDuration(Row("monday-9", "monday-17"));
    ASSERT_TRUE(next);
    EXPECT_EQ(next->startTime, Utc(15, 9));
    EXPECT_EQ(next->EndTime(), Utc(15, 17));
    EXPECT_EQ(TimeSpanHelper::GetRemainingActiveTimeSpan(Row("monday-9", "tuesday-17")).TotalHours(), 23);
}

TEST_F(Timespans, InvalidDatesAreReported)
{
    const struct
    {
        const char *text, *error;
        DateTime time;
    } cases[] = {{"20240105-24", "not a valid hour of the day", Utc(6, 0)},
                 {"20240105-x", "failed to parse hour", {}},
                 {"20240105-1-2", "too many parts", {}},
                 {"2024010", "failed to parse yyyyMMdd", {}},
                 {"20240231", "failed to parse yyyyMMdd", {}}};
    for (const auto& c : cases)
    {
        EXPECT_EQ(TimeSpanHelper::ParseDate(c.text), c.time) << c.text;
        EXPECT_EQ(TestLog::Lines("invalid timespan").back().Field("error"), c.error);
    }
}
