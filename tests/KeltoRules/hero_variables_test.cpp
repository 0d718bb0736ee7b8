#include "KeltoGameDataTypes/schema/combat_objects_tables.h"
#include "KeltoGameDataTypes/schema/hero_variables_tables.h"
#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoRules/HeroVariables.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace sim;
using enum data::ProgressionVariableTypes;
using data::ProgressionScalingTypes::Ascension, data::ProgressionScalingTypes::SkillRank;

static data::HeroStatsVariablesDataT Row(const char* name, data::ProgressionVariableTypes type,
                                         data::ProgressionScalingTypes scaling, std::vector<Text> cells)
{
    return {.HeroId = "hero", .Variable = name, .VarType = type, .ScalingType = scaling, .VarData = std::move(cells)};
}

namespace
{
struct HeroVariables : testing::Test
{
    TestGameData gameData;
    HeroSnapshot hero{.Id = "hero", .Ascension = 1, .Skill = 2};

    explicit HeroVariables()
    {
        gameData.Add<SO_HeroData>({{"hero", {}}, {"other", {}}});
        gameData.Add<SO_StatusEffectsData>({{"burn", {}}});
    }

    HeroVarSystem Build(std::vector<data::HeroStatsVariablesDataT> rows)
    {
        gameData.Add<SO_HeroStatsVariablesData>({{"hero", std::move(rows)}});
        return HeroVarSystem(gameData);
    }
};
} // namespace

TEST_F(HeroVariables, GrowByRankOrAscension)
{
    const auto variables = Build(
        {Row("power", Percent, SkillRank, {"0.255", "", "2"}), Row("seconds", Float, Ascension, {"6", "7.5"}),
         Row("range", Range, Ascension, {"range_1", "", "range_2"}), Row("power", StatusEffect, SkillRank, {"burn"})});
    EXPECT_EQ(TestLog::Complaints(), "");
    const auto power = [&](int rank) { return variables.TryGetFloatVar("power", hero, rank); };
    EXPECT_EQ(power(-1), 0.255f);
    EXPECT_EQ(power(0), 0.255f);
    EXPECT_EQ(power(3), 2);
    EXPECT_EQ(power(7), 2);
    EXPECT_EQ(variables.TryGetFloatVar("seconds", hero), 7.5f);
    EXPECT_EQ(variables.TryGetFloatVar("seconds", hero, -1, 0), 6);
    EXPECT_EQ(variables.TryGetStringVar("range", hero), "range_1");
    EXPECT_EQ(variables.TryGetStringVar("range", hero, -1, 5), "range_2");
    EXPECT_EQ(variables.TryGetStringVar("power", hero), "burn");
    hero.Skill = 0;
    EXPECT_EQ(power(-1), 2);

    EXPECT_EQ(variables.GetNumberVarString("power", hero, 1), "25.5%");
    EXPECT_EQ(variables.GetNumberVarString("power", hero, 3), "200%");
    EXPECT_EQ(variables.GetNumberVarString("seconds", hero), "7.5");
    EXPECT_EQ(variables.GetNumberVarString("range", hero), "0");
    EXPECT_EQ(TestLog::Complaints(), "");

    EXPECT_FALSE(variables.TryGetFloatVar("speed", hero, -1, -1, false));
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_FALSE(variables.TryGetFloatVar("power", {.Id = "other"}));
    EXPECT_EQ(TestLog::Lines("That var was never added").size(), 1u);
}

TEST_F(HeroVariables, OneFaultyCellLeavesTheHeroWithoutAny)
{
    const auto variables = Build({Row("good", Float, SkillRank, {"1"}), Row("good", Percent, SkillRank, {"2"}),
                                  Row("word", Float, SkillRank, {"2.5", "abc"}),
                                  Row("effect", StatusEffect, SkillRank, {"burn", "", "freeze"}),
                                  Row("text", String, SkillRank, {""}), Row("none", Range, SkillRank, {})});
    EXPECT_EQ(variables.GetHeroVarData("hero"), nullptr);
    std::string errors;
    for (const auto& line : TestLog::Lines("Hero Var Error"))
        errors += line.Field("errorType") + " " + line.Field("varName") + " " + line.Field("columnNum") + "\n";
    EXPECT_EQ(errors, "DuplicateVar good 1\n"
                      "ValueParseError word 2\n"
                      "StatusEffectIdNotFound effect 3\n"
                      "ValueParseError text 1\n"
                      "ValueParseError none 1\n");
}

TEST_F(HeroVariables, RangesCanBeChecked)
{
    const auto result = HeroVarBuilder::BuildAndValidate({Row("range", Range, SkillRank, {"near", "far"})}, nullptr,
                                                         [](const std::string& id) { return id == "near"; });
    ASSERT_EQ(result.Errors.size(), 1u);
    EXPECT_EQ(result.Errors[0].back(), std::pair(std::string("address"), std::string("far")));
}
