#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/schema/enemies_tables.h"
#include "KeltoRules/Element.h"
#include "KeltoRules/StatScalingLibrary.h"
#include "tests/support/GameData.h"
#include "tests/support/SampleGameData.h"
#include "tests/support/Support.h"

using namespace sim;
using enum data::ElementSystemTypes;

TEST(Elements, CounterEachOther)
{
    const SampleGameData gameData;
    const auto* defs = gameData.GetResource<SO_SimDefs>();
    EXPECT_EQ(Element::GetDamageMultiplier(gameData, Fire, Nature), defs->COUNTER_STRONG_MULT);
    EXPECT_EQ(Element::GetDamageMultiplier(gameData, Fire, Water), defs->COUNTER_WEAK_MULT);
    EXPECT_EQ(Element::GetDamageMultiplier(gameData, Fire, Dark), 1);
    EXPECT_EQ(Element::GetDamageMultiplier(TestGameData(), Fire, Nature), 1);
    EXPECT_EQ(Element::GetCounterTo(gameData, Fire), Water);
    EXPECT_EQ(Element::GetCounterTo(gameData, Neutral), None);
    EXPECT_EQ(Element::Cast(" Light\n"), Light);
    EXPECT_EQ(Element::Cast("neutral"), None);
    EXPECT_EQ(Element::Cast("  "), None);
}

TEST(StatScaling, IsInterpolatedBetweenLevels)
{
    TestGameData gameData;
    gameData.Add<SO_EnemyLevelData>(
        {{"goblin", {{.Level = 10, .Attack = 100}, {.Level = 1, .Attack = 10}, {.Level = 1, .Attack = 99}}}});
    const StatScalingLibrary library(gameData);
    const auto attack = [&](std::uint32_t level) {
        return library.GetProfileStatValue("goblin", StatTypes::AttackDamage, level);
    };
    EXPECT_EQ(attack(0), 0);
    EXPECT_EQ(attack(1), 10);
    EXPECT_FLOAT_EQ(attack(5), 50);
    EXPECT_EQ(attack(30), 100);
    EXPECT_EQ(library.GetProfileStats("ghost", 5), BasicStats());
}
