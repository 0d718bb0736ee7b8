#include "ZorvikCore/FormulaCalculator.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/UniqueId.h"
#include "tests/support/Support.h"
#include <cmath>

TEST(StandardParsing, ReadsWholeNumbers)
{
    constexpr auto most = std::numeric_limits<std::int64_t>::max();
    struct Case
    {
        const char* text;
        std::optional<std::int64_t> value;
    };
    const Case cases[] = {
        {" 42\t", 42},
        {"(7)", -7},
        {"7-", -7},
        {"-$1,000.00", -1000},
        {"1.0", 1},
        {"1.5e1", 15},
        {"1200e-2", 12},
        {"000", 0},
        {"0e99999999999", 0},
        {"9223372036854775807", most},
        {"-9223372036854775808", -most - 1},
        {"9223372036854775808", {}},
        {"1e99999999999", {}},
        {"1.5", {}},
        {"abc", {}},
        {"", {}},
        {".", {}},
        {",1", {}},
        {"-1-", {}},
        {"(1", {}},
        {"1)", {}},
        {"1e", {}},
        {"1 2", {}},
        {"$1$", {}},
    };
    for (const auto& c : cases)
    {
        std::int64_t value = 99;
        EXPECT_EQ(StandardParser::ParseLong(c.text, value), c.value.has_value()) << c.text;
        EXPECT_EQ(value, c.value.value_or(0)) << c.text;
    }
    std::int32_t small = 99;
    EXPECT_FALSE(StandardParser::ParseInt("2147483648", small));
    EXPECT_EQ(small, 0);
    EXPECT_TRUE(StandardParser::ParseInt("-2147483648", small));
}

TEST(StandardParsing, ReadsFractions)
{
    struct Case
    {
        const char* text;
        std::optional<float> value;
    };
    const Case cases[] = {
        {"1.5", 1.5f},
        {"1,5", 15.0f},
        {"-.25", -0.25f},
        {"5.", 5.0f},
        {"1e-60", 0.0f},
        {"1e39", {}},
        {"3.4028235e38", 3.4028235e38f},
        {" -Infinity ", -INFINITY},
        {"infinite", {}},
        {"0x10", {}},
        {"1.2.3", {}},
    };
    for (const auto& c : cases)
    {
        float value = 99;
        EXPECT_EQ(StandardParser::ParseFloat(c.text, value), c.value.has_value()) << c.text;
        EXPECT_EQ(value, c.value.value_or(0)) << c.text;
    }
}

TEST(UniqueIds, AreRandomHexadecimalTexts)
{
    const std::string id = UniqueId::NewRandom();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), id.npos);
    EXPECT_NE(id, UniqueId::NewRandom());
}

static bool Lookup(const std::string& name, float& value)
{
    value = 4;
    return name == "level";
}

TEST(Formulas, FollowTheirOwnPrecedence)
{
    struct Case
    {
        const char* formula;
        float result;
    };
    const Case cases[] = {
        {"2+3*4", 14},
        {"(1+2)*3", 9},
        {"-3", -3},
        {"2*-3", -6},
        {"2-(-3)", 5},
        {"(-2)", -2},
        {"6/2*3", 1},
        {"5-2+1", 2},
        {"8/2/2", 2},
        {"1-2-3", -4},
        {"1/0", INFINITY},
        {"1.5 * {Level}", 6},
        {"((2))*({LEVEL}-1)", 6},
    };
    for (const auto& c : cases)
    {
        float result = 99;
        EXPECT_TRUE(FormulaCalculator::Calculate(c.formula, result, Lookup, true)) << c.formula;
        EXPECT_EQ(result, c.result) << c.formula;
    }
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST(Formulas, SayWhatIsWrong)
{
    struct Case
    {
        const char* formula;
        const char* reason;
        const char* field;
        const char* detail;
    };
    const Case cases[] = {
        {"2 3", "unable to reduce formula", "result", "(Token : Number - 2)(Token : Number - 3)"},
        {"--3", "unable to reduce formula", "result",
         "(Token : Subtract - 0)(Token : Subtract - 0)(Token : Number - 3)"},
        {"(1+2", "parenthesis or curly brace mismatch", "formula", "(1+2"},
        {"1e5", "invalid token", "character_position", "1"},
        {"{a b}", "invalid variable name, variables can only contain numbers, letters and underscores", "formula",
         "{a b}"},
        {"1.2.3", "could not parse number", "number", "1.2.3"},
        {" ", "expecting at least one token", "formula", " "},
        {"2*{Other}", "missing variable", "variable", "Other"},
    };
    for (const auto& c : cases)
    {
        TestLog::Get().lines.clear();
        float result = 99;
        EXPECT_FALSE(FormulaCalculator::Calculate(c.formula, result, Lookup, true)) << c.formula;
        EXPECT_EQ(result, 0) << c.formula;
        const auto lines = TestLog::Lines("Formula Error");
        ASSERT_EQ(lines.size(), c.reason == std::string("missing variable") ? 2u : 1u) << c.formula;
        EXPECT_EQ(lines[0].Field("reason"), c.reason);
        EXPECT_EQ(lines[0].Field(c.field), c.detail);
    }
    TestLog::Get().lines.clear();
    float result = 0;
    EXPECT_FALSE(FormulaCalculator::Calculate("{x}", result, nullptr, false));
    EXPECT_EQ(TestLog::Complaints(), "");
}
