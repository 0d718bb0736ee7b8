#include "ZorvikCore/PcgRandom.h"
#include "tests/support/Support.h"
#include <climits>

TEST(PcgRandom, DrawsTheSameEverywhere)
{
    const std::pair<std::uint64_t, std::vector<std::uint32_t>> cases[] = {
        {0, {0xE823A24E, 0x7A7ECBD9, 0x89FD6C06, 0xAE646AA8}},
        {42, {0xC2F57BD6, 0x6B07C4A9, 0x72B7B29B, 0x44215383}},
        {0xFFFFFFFF, {0x64C7A822}},
    };
    for (const auto& [seed, outputs] : cases)
    {
        Pcg32Single random(seed);
        for (std::uint32_t output : outputs) EXPECT_EQ(random.GenerateNext(), output) << seed;
    }

    PcgRandom random(42);
    EXPECT_EQ(random.Next(), 1123384279);
    EXPECT_EQ(random.Next(100), 9);
    EXPECT_EQ(PcgRandom(42).Sample(), 0.7615582845173776);
    EXPECT_EQ(PcgRandom(-1).Sample(), 0x64C7A822 * 0x1p-32);
}

TEST(PcgRandom, DrawsNothingWithoutAChoice)
{
    PcgRandom random(42);
    EXPECT_EQ(random.Next(0), 0);
    EXPECT_EQ(random.Next(1), 0);
    EXPECT_EQ(random.Next(5, 6), 5);
    EXPECT_EQ(random.Next(), 1123384279);
}

TEST(PcgRandom, CoversTheWholeRangeAndRefusesLimitsInTheWrongOrder)
{
    PcgRandom random(1);
    int lowest = 0, highest = 0;
    for (int i = 0; i < 100; i++)
    {
        const int value = random.Next(INT_MIN, INT_MAX);
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
    }
    EXPECT_LT(lowest, INT_MIN / 2);
    EXPECT_GT(highest, INT_MAX / 2);

    const auto failure = [](auto draw) -> std::string {
        try
        {
            draw();
            return "none";
        }
        catch (const std::out_of_range& error)
        {
            return error.what();
        }
    };
    EXPECT_EQ(failure([&] { random.Next(-1); }), "maxValue must be non-negative");
    EXPECT_EQ(failure([&] { random.Next(3, 2); }), "maxValue must be greater than minValue (3)");
}
