#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Numbers.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Text.h"
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include "tests/support/Support.h"
#include <algorithm>
#include <cmath>

namespace formattest
{
enum class Role
{
    Healer,
    Tank
};
REFLECT_ENUM(Role, Healer, Tank)
} // namespace formattest

using formattest::Role;

TEST(Formats, WriteValuesIntoTheirPlaces)
{
    const DateTime time = DateTime(2024, 1, 5, 18, 7, 9) + TimeSpan::FromMilliseconds(12.3456);
    const TimeSpan span = TimeSpan::FromDays(2) + TimeSpan::FromSeconds(5 * 3600 + 61);
    struct Case
    {
        const char* pattern;
        Any value;
        const char* text;
    };
    const Case cases[] = {
        // Whole numbers.
        {"{0}", -1234567, "-1234567"},
        {"{0}", std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {"{0}", std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
        {"{0:N0}", -1234567, "-1,234,567"},
        {"{0:N0}", 999, "999"},
        {"{0:N2}", 1000, "1,000.00"},
        {"{0:0}d", 0, "0d"},
        {"{0:0000}", 24, "0024"},
        {"{0:D2}", 7, "07"},
        {"{0:D2}", -7, "-07"},
        {"{0:X}", 255, "FF"},
        {"{0:x4}", std::int16_t(-2), "fffe"},
        {"{0:#,##0}", 1234567, "1,234,567"},
        // Fractions: a decimal half is rounded away from zero, even if the binary number is slightly less than a half.
        {"{0:F2}", 1.005, "1.01"},
        {"{0:F1}", -0.25f, "-0.3"},
        {"{0:0}", 0.285 * 100, "29"},
        {"{0:0.00}", 0.999f, "1.00"},
        {"{0:0.##}", 1.5f, "1.5"},
        {"{0:0.##}", 999.99f, "999.99"},
        {"{0:0.##}", -0.001, "0"},
        {"{0:#0.##}", 0.5, "0.5"},
        {"{0:#.##}", 0.5, ".5"},
        {"{0:00.0}", 9.96f, "10.0"},
        {"{0:00.}", 7.2f, "07"},
        {"{0:N0}", 16777216.0f, "16,777,216"},
        {"{0:P0}", 0.125, "13 %"},
        {"{0:0%}", 0.0, "0%"},
        {"{0:0.0}", NAN, "NaN"},
        // Without a format, only the reliable digits: 7 of a float, 15 of a double.
        {"{0}", 0.1f + 0.2f, "0.3"},
        {"{0}", 0.1 + 0.2, "0.3"},
        {"{0}", 1.0f / 3, "0.3333333"},
        {"{0}", 100.0f, "100"},
        {"{0}", -1.5e20, "-1.5E+20"},
        {"{0}", 0.00001, "1E-05"},
        {"{0}", -INFINITY, "-Infinity"},
        // Times.
        {"{0:yyyyMMdd}-0", time, "20240105-0"},
        {"{0:yyyy-MM-dd HH:mm:ss.ffffff}", time, "2024-01-05 18:07:09.012345"},
        {"{0:dddd, d MMM yy, h:mm tt}", time, "Friday, 5 Jan 24, 6:07 PM"},
        {"{0:t}", time, "18:07"},
        {"{0}", time, "01/05/2024 18:07:09"},
        {"{0:hh\\:mm\\:ss}", span, "05:01:01"},
        {"{0:%d}d {0:%h}h", span, "2d 5h"},
        {"{0:d\\d\\ hh\\h' left'}", span, "2d 05h left"},
        {"{0:%h}", -span, "5"},
        {"{0}", span, "2.05:01:01"},
        // Everything else.
        {"{0} {{0}}", true, "True {0}"},
        {"{0:N0}", "text", "text"},
        {"{0}", Role::Tank, "Tank"},
        {"{0}", static_cast<Role>(7), "7"},
        {"<{0}>", nullptr, "<>"},
        {"{0,5}|{0,-5}|", "añb", "  añb|añb  |"},
        {"{0,2:00}", 123, "123"},
    };
    for (const auto& c : cases) EXPECT_EQ(Format(c.pattern, c.value), c.text) << c.pattern;
    EXPECT_EQ(Format("{1}{0}{1} {2}", Text("a"), Role::Healer, 'b' == 'b'), "HealeraHealer True");
    EXPECT_EQ(Any(0.1f).ToText(), "0.1");
}

TEST(Formats, FollowTheReadersLanguageAndLeaveWhatMachinesRead)
{
    struct English
    {
        ~English() { SetNumberMarks(NumberMarks::PointAndComma); }
    } again;
    SetNumberMarks(NumberMarks::CommaAndSpace);
    EXPECT_EQ(Format("{0:N1} {1:0.#%} {2:0.##}k", 12345.6, 0.125, 1.5), "12\u00a0345,6 12,5\u00a0% 1,5k");
    EXPECT_EQ(Format("{0} {1} {2:yyyy-MM-dd}", 1234.5, 1e20, DateTime(2024, 1, 5)), "1234.5 1E+20 2024-01-05");
    EXPECT_EQ(Any(0.5f).ToText(), "0.5");
    SetNumberMarks(NumberMarks::CommaAndPoint);
    EXPECT_EQ(Format("{0:N2}", 12345.6), "12.345,60");
}

TEST(Formats, LeaveFaultyPatternsAsTheyStand)
{
    const TimeSpan span;
    for (const char* pattern : {"{1}", "{0", "0}", "{}", "{0} }", "{-1}", "{0 }", "{0:abc}", "{0:N0", "{0:F1000}",
                                "{0,x}", "{0,99999}", "{99999999999999999999}", "{0:0.0.0}"})
        EXPECT_EQ(Format(pattern, 5), pattern);
    EXPECT_EQ(Format("{0:D2}", 1.5), "{0:D2}");
    for (const char* pattern : {"{0:d}", "{0:H}", "{0:hhh}", "{0:hh\\}", "{0:hh'}", "{0:ffffffff}"})
        EXPECT_EQ(Format(pattern, span), pattern);
}

TEST(Texts, CountSixteenBitUnits)
{
    struct Case
    {
        const char* text;
        std::size_t length;
        const char* firstThree;
    };
    const Case cases[] = {
        {"", 0, ""},
        {"äöü€", 4, "äöü"},
        {"ab😀", 4, "ab"},
        {"a😀b", 4, "a😀"},
        {"\xE2\x82", 2, "\xE2\x82"},                 // cut off
        {"\xC0\x80\xED\xA0\x80", 5, "\xC0\x80\xED"}, // overlong form, half a surrogate pair
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(Utf16Length(c.text), c.length) << c.text;
        EXPECT_EQ(Utf16Prefix(c.text, 3), c.firstThree) << c.text;
    }
    EXPECT_EQ(ToUtf16("a€😀\xFF"), u"a€😀\uFFFD");
}

TEST(Numbers, FloatsNeverLeaveTheRangeOfIntegers)
{
    static_assert(ToInteger(-3.9f) == -3);
    static_assert(ToInteger(3e9f) == std::numeric_limits<std::int32_t>::max());
    static_assert(ToInteger(-1e300) == std::numeric_limits<std::int32_t>::min());
    static_assert(ToInteger<std::uint8_t>(-0.5) == 0);
    static_assert(ToInteger<std::uint64_t>(1e30f) == std::numeric_limits<std::uint64_t>::max());
    static_assert(ToInteger<std::int64_t>(-0x1p63) == std::numeric_limits<std::int64_t>::min());
    static_assert(ToInteger(std::numeric_limits<float>::quiet_NaN()) == 0);
    EXPECT_EQ(Min(1.0f, NAN), 1.0f);
    EXPECT_EQ(Max(1.0f, NAN), 1.0f);
    EXPECT_TRUE(std::isnan(Min(NAN, 1.0f)));
    EXPECT_TRUE(std::isnan(Max(NAN, 1.0f)));
}

TEST(Words, NamesWithAccentsSortAmongTheOthers)
{
    std::vector<std::string> names{"Élan", "Zoé", "Œil", "Elfe", "elan", "Ode", "Ça", "Ogre", "Cb"};
    std::ranges::sort(names, {}, &SortKey);
    EXPECT_EQ(names, (std::vector<std::string>{"Ça", "Cb", "elan", "Élan", "Elfe", "Ode", "Œil", "Ogre", "Zoé"}));
    EXPECT_EQ(ToPlainLetters("Œuvre d'ÉTÉ, 2 × ÿ"), "oeuvre d'ete, 2 × y");
}
