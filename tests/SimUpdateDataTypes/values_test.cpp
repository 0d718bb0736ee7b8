#include "SimUpdateDataTypes/EnumConversion.h"
#include "SimUpdateDataTypes/Quantization.h"
#include "tests/support/Support.h"
#include <limits>

using namespace frames;

TEST(Quantization, PositionsAreTruncatedAndClamped)
{
    const struct
    {
        float value;
        int packed;
        float back;
    } cases[] = {
        {-25, 0, -25},           {0, 32767, -0.00076293945f},
        {1, 34078, 0.99945068f}, {12.5f, 49151, 12.499237f},
        {25, 65535, 24.999237f}, {30, 65535, 24.999237f},
        {-30, 0, -25},           {std::numeric_limits<float>::quiet_NaN(), 65535, 24.999237f},
    };
    for (const auto& [value, packed, back] : cases)
    {
        const auto [x, z] = QuantizeXzPos({value, 0});
        EXPECT_EQ(x, packed) << value;
        EXPECT_EQ(z, 32767);
        EXPECT_FLOAT_EQ(UnquantizeXzPos(x, z).x, back) << value;
    }
    EXPECT_THROW(Quantize(5, 3, 3), std::invalid_argument);
    EXPECT_THROW(UnquantizeShort(0, 1, 0), std::invalid_argument);
}

TEST(Quantization, HeadingsTurnClockwiseFromForward)
{
    const struct
    {
        Vec3 heading;
        int packed;
    } cases[] = {{{0, 0, 1}, 0},    {{1, 0, 1}, 31},   {{1, 0, 0}, 63},        {{1, 5, 0}, 63},
                 {{0, 0, -1}, 127}, {{-1, 0, 0}, 191}, {{-0.0001f, 0, 1}, 255}};
    for (const auto& [heading, packed] : cases)
        EXPECT_EQ(QuantizeHeadingToYAxisRot(heading), packed) << heading.ToText();
    EXPECT_THROW(QuantizeHeadingToYAxisRot({0, 1, 0}), std::invalid_argument);

    const ::Vec3 right = UnquantizeHeadingToYAxisRot(63);
    EXPECT_NEAR(right.x, 0.99970f, 1e-5);
    EXPECT_EQ(right.y, 0);
    EXPECT_NEAR(right.z, 0.02454f, 1e-5);
}

TEST(EnumConversion, TwinsHaveTheSameNumbersAndNamesAndNothingElsePasses)
{
    for (int number = -128; number < 128; number++)
    {
        const std::string name = EnumNamePathEnum(PathEnum(number));
        EXPECT_EQ(name, data::EnumNamePathEnum(data::PathEnum(number)));
        if (name.empty())
            EXPECT_THROW(Convert(PathEnum(number)), std::bad_cast) << number;
        else
            EXPECT_EQ(Convert(Convert(PathEnum(number))), PathEnum(number));
    }
    for (const FbStatTypes stat : EnumValuesFbStatTypes())
        EXPECT_STREQ(EnumNameFbStatTypes(stat), data::EnumNameStatTypes(Convert(stat)));
    EXPECT_THROW(Convert(data::StatTypes::DeployCooldownFlatIncrease), std::bad_cast) << "frames lack it";
    EXPECT_THROW(Convert(sim::TickModePreferences(256)), std::bad_cast) << "not cut to 8 bits";
    EXPECT_THROW(Convert(ActionSlotId(-1)), std::bad_cast);
    EXPECT_EQ(Convert(FbStatusCombatEffects(3)),
              data::StatusCombatEffects::Stun | data::StatusCombatEffects::Invisible);
    EXPECT_EQ(int(Convert(FbStatusCombatEffects(-128))), -128) << "any set passes";
}
