#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Json.h"
#include "tests/support/Support.h"
#include "tests/support/TimeZone.h"

namespace
{
struct DateTimes : testing::Test
{
    TimeZone zone;
};

TEST_F(DateTimes, KeepTheirKindAndMomentInEveryForm)
{
    struct Case
    {
        const char* text;
        TimeKind kind;
        const char* utc;
    };
    const Case cases[] = {
        {"2024-02-29T18:00:01.1234567Z", TimeKind::Utc, "2024-02-29T18:00:01.1234567Z"},
        {"2024-01-05T00:30:00.0000000+01:00", TimeKind::Local, "2024-01-04T23:30:00.0000000Z"},
        {"2024-07-05T12:00:00.0000000+02:00", TimeKind::Local, "2024-07-05T10:00:00.0000000Z"},
        {"2024-10-27T02:30:00.0000000+01:00", TimeKind::Local, "2024-10-27T01:30:00.0000000Z"}, // this hour comes twice
        {"2024-07-05T12:00:00.0000000", TimeKind::Unspecified, "2024-07-05T10:00:00.0000000Z"},
        {"0001-01-01T00:00:00.0000000", TimeKind::Unspecified, "0001-01-01T00:00:00.0000000Z"},
        {"9999-12-31T23:59:59.9999999Z", TimeKind::Utc, "9999-12-31T23:59:59.9999999Z"},
    };
    for (const auto& c : cases)
    {
        DateTime time;
        ASSERT_TRUE(DateTime::FromText(c.text, time)) << c.text;
        EXPECT_EQ(time.Kind(), c.kind) << c.text;
        EXPECT_EQ(time.ToText(), c.text);
        EXPECT_EQ(time.ToUtc().ToText(), c.utc);
        EXPECT_EQ(DateTime::FromBinary(time.Binary()).ToText(), c.text);
        EXPECT_EQ(DateTime(time.Year(), time.Month(), time.Day()), time.Date()) << c.text;
    }
    // The hour that the clocks skip in March.
    EXPECT_EQ(DateTime(2024, 3, 31, 2, 30).ToUtc(), DateTime(2024, 3, 31, 1, 30));

    const std::int64_t stored = DateTime(2024, 7, 5, 12, 0, 0, TimeKind::Local).Binary();
    TimeZone::Travel("EST5");
    EXPECT_EQ(DateTime::FromBinary(stored).ToText(), "2024-07-05T05:00:00.0000000-05:00");
}

TEST_F(DateTimes, RefuseFaultyTexts)
{
    DateTime time;
    for (const char* text : {"", "2024-02-30", "2024-1-05", "2024-01-05T", "2024-01-05T24:00", "2024-01-05T10:00:00.",
                             "2024-01-05T10:00 Z", "2024-01-05Zz", "2024-01-05+1"})
        EXPECT_FALSE(DateTime::FromText(text, time)) << text;
    EXPECT_TRUE(DateTime::FromText("2024-01-05 10:00", time));
    EXPECT_EQ(time, DateTime(2024, 1, 5, 10));
}

TEST_F(DateTimes, CountFromTheEpochs)
{
    const DateTime time(2024, 1, 5, 18, 0, 0, TimeKind::Utc);
    EXPECT_EQ(time.UnixSeconds(), 1'704'477'600);
    EXPECT_EQ(DateTime::FromUnixSeconds(1'704'477'600), time);
    EXPECT_EQ(time.FileTime(), 133'489'512'000'000'000);
    EXPECT_EQ(DateTime::FromFileTime(133'489'512'000'000'000), time);
    EXPECT_EQ(DateTime().FileTime(), 0);
    EXPECT_EQ(time.DayOfWeek(), 5);
    // The stored form, which other versions of the client use, too.
    EXPECT_EQ(time.Binary(), time.Ticks() | 0x4000'0000'0000'0000);
}

TEST_F(DateTimes, StopAtTheEndsOfTheirRange)
{
    EXPECT_EQ(DateTime::Max() + TimeSpan::Max(), DateTime::Max());
    EXPECT_EQ(DateTime() - TimeSpan::Max(), DateTime::Min());
    EXPECT_EQ(DateTime() - TimeSpan::Min(), DateTime::Max());
    EXPECT_EQ(DateTime::FromUnixSeconds(std::numeric_limits<std::int64_t>::max()), DateTime::Max());
    EXPECT_EQ(DateTime::FromFileTime(std::numeric_limits<std::int64_t>::min()), DateTime::Min());
    EXPECT_EQ(TimeSpan::FromDays(1e300), TimeSpan::Max());
    EXPECT_EQ(-TimeSpan::Min(), TimeSpan::Max());
    EXPECT_EQ(DateTime::Min().ToLocal().ToUtc(), DateTime::Min());
    EXPECT_EQ(DateTime(2024, 3, 31, 5).AddMonths(-1), DateTime(2024, 2, 29, 5));
    EXPECT_EQ(DateTime(2024, 12, 31).AddMonths(2), DateTime(2025, 2, 28));
    EXPECT_EQ(DateTime(2024, 1, 1).AddMonths(std::numeric_limits<int>::max()), DateTime::Max());
}

TEST(TimeSpans, HaveATextForm)
{
    struct Case
    {
        TimeSpan span;
        const char* text;
    };
    const Case cases[] = {
        {TimeSpan(), "00:00:00"},
        {TimeSpan::FromDays(1) + TimeSpan::FromSeconds(7384.5), "1.02:03:04.5000000"},
        {TimeSpan::FromMinutes(-90), "-01:30:00"},
        {TimeSpan::Min(), "-10675199.02:48:05.4775808"},
        {TimeSpan::Max(), "10675199.02:48:05.4775807"},
    };
    for (const auto& c : cases)
    {
        TimeSpan read;
        EXPECT_EQ(c.span.ToText(), c.text);
        EXPECT_TRUE(TimeSpan::FromText(c.text, read)) << c.text;
        EXPECT_EQ(read, c.span) << c.text;
    }
    TimeSpan span;
    for (const char* text : {"", "1", "24:00:00", "1:00:00", "1.00:00", "01:00:00.", "--01:00:00"})
        EXPECT_FALSE(TimeSpan::FromText(text, span)) << text;
    EXPECT_EQ(WriteJson(std::vector{TimeSpan::FromHours(1)}), "[\"01:00:00\"]");
}
} // namespace
