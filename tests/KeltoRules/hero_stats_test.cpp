#include "KeltoGameDataTypes/schema/equipment_tables.h"
#include "KeltoGameDataTypes/schema/hero_variables_tables.h"
#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/schema/heroprogress_tables.h"
#include "KeltoGameDataTypes/schema/herostats_tables.h"
#include "KeltoGameDataTypes/schema/levels_tables.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/HeroVariables.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace sim;

namespace
{
// Skills that consist only of the id of their stat bonuses, which is also their address.
struct Skills : ISkillDefinitionProvider
{
    template <class T>
    static const T* Get(std::string_view address)
    {
        static std::map<std::string, T, std::less<>> made;
        if (address.empty()) return nullptr;
        T& skill = made[std::string(address)];
        skill.InnateBonusStatsId = address;
        return &skill;
    }

    const ActionData* GetActionData(std::string_view address) const override { return Get<ActionData>(address); }
    const PassiveData* GetPassiveData(std::string_view address) const override { return Get<PassiveData>(address); }
};

data::HeroStatsBonusesDataT Bonus(const char* id, std::vector<StatTypes> stats, std::vector<float> values,
                                  std::vector<Text> variables)
{
    return {.StatBonusId = id, .StatTypes = stats, .StatValues = values, .StatValueVars = variables};
}

class HeroRulesTest : public testing::Test
{
  protected:
    HeroRulesTest()
    {
        gameData.Add<SO_HeroData>({{"hero_a",
                                    {.NatStar = 3,
                                     .AttackSpeed = 1.1f,
                                     .CritChance = 0.1f,
                                     .Cost = 10,
                                     .RedeployCooldown = 25,
                                     .AutoAttack = "attack",
                                     .HeroScalingIDs = {"first", "second"},
                                     .HealthBase = 100,
                                     .HealthMax = 1100,
                                     .ArmorBase = 20,
                                     .ArmorMax = 130,
                                     .AttackBase = 10,
                                     .AttackMax = 110}}});
        gameData.Add<SO_HeroScalingData>(
            {{"first", {.HeroLevel = 11, .StatMaxPercent = 0.5f}},
             {"second", {.HeroLevel = 1, .StatMaxPercent = 1, .StatStartingPercent = 0.5f}}});
    }

    float Get(StatTypes stat, StatSourceFlag sources = StatSourceFlag::All)
    {
        return HeroStatsUtility::GetCoreStatForHero(stat, hero, {gameData, skills, *variables}, {.Sources = sources});
    }

    TestGameData gameData;
    Skills skills;
    std::optional<HeroVarSystem> variables{gameData};
    HeroSnapshot hero{.Id = "hero_a", .Level = 4, .Ascension = 2, .Evo = 1, .Skill = 1};
};
} // namespace

TEST_F(HeroRulesTest, TheBaseGrowsByLevelAndPersonality)
{
    EXPECT_EQ(Get(StatTypes::MaxHealth), 250);
    EXPECT_EQ(Get(StatTypes::Armor), 36); // 36.5: halves round to even
    EXPECT_FLOAT_EQ(Get(StatTypes::AttackDamage), 25);
    EXPECT_EQ(Get(StatTypes::ManaRegenMult), 1);
    EXPECT_EQ(Get(StatTypes::MoveSpeed), 0);
    EXPECT_EQ(Get(StatTypes::MaxHealth, StatSourceFlag::Trait), 0);

    gameData.Add<SO_HeroPersonalitiesData>(
        {{"calm",
          {.StatTypes = {StatTypes::Armor, StatTypes::MaxHealth, StatTypes::CritChance},
           .StatValues = {0.5f, -1.5f}}}});
    hero.Randomization.PersonalityId = "calm";
    EXPECT_EQ(Get(StatTypes::Armor), 54);
    EXPECT_EQ(Get(StatTypes::MaxHealth), 0);
    EXPECT_FLOAT_EQ(Get(StatTypes::CritChance), 0.1f);
    EXPECT_EQ(TestLog::Lines("Exception in GetCoreStatVal personality calc").size(), 1u);
    EXPECT_EQ(Get(StatTypes::Armor, StatSourceFlag::ScaledBase), 36);

    hero.Evo = 2; // this evolution has no levels in which stats could grow
    hero.Randomization.PersonalityId = nullptr;
    EXPECT_EQ(Get(StatTypes::MaxHealth), 600);
}

TEST_F(HeroRulesTest, AscensionSkillsAndTraitsAdd)
{
    const auto reduction = StatTypes::PercentDamageReduction;
    gameData.Add<SO_HeroStatsAscensionData>(
        {{"hero_a",
          {{.AscensionLevel = 1, .StatTypes = {reduction}, .StatValues = {0.5f}},
           {.AscensionLevel = 2, .StatTypes = {reduction}, .StatValues = {0.2f}}}}});
    gameData.Add<SO_HeroStatsSkillRankData>({{"hero_a", {{.SkillRank = 1, .Talent1Def = "talent"}}}});
    gameData.Add<SO_HeroStatsBonusesData>(
        {{"hero_a",
          {Bonus("talent", {StatTypes::Block}, {2}, {"blocks"}), Bonus("attack", {StatTypes::Block}, {1}, {""}),
           Bonus("ability", {StatTypes::Block}, {100}, {""})}}});
    gameData.Add<SO_HeroStatsVariablesData>(
        {{"hero_a", {{.HeroId = "hero_a", .Variable = "blocks", .VarData = {"1", "", "3"}}}}});
    EXPECT_FLOAT_EQ(Get(reduction), 0.2f);
    EXPECT_EQ(Get(StatTypes::Block), 3) << "without the variable the table's value counts";
    variables.emplace(gameData);
    EXPECT_EQ(Get(StatTypes::Block), 4);

    gameData.Add<SO_TraitsData>(
        {{"trait_a", {.Id = "trait_a", .ScriptId = "sturdy", .LootQuality = data::LootQuality::Rare}},
         {"trait_b", {.Id = "trait_b", .ScriptId = "faulty"}}});
    gameData.Add<SO_TraitStatsBonusesData>(
        {{"sturdy",
          {{.StatTypes = {reduction, StatTypes::Block}, .StatValues = {0, 5}, .StatValueVars = {"share", ""}}}},
         {"faulty", {{.StatTypes = {StatTypes::Block}}}}});
    gameData.Add<SO_TraitVariablesFloatData>(
        {{"sturdy", {{.Variable = "share", .ValueForLootQualities = {0.1f, 0.15f, 0.2f}}}}});
    hero.Randomization.TraitIds = {"trait_a", "trait_b"};
    EXPECT_FLOAT_EQ(Get(reduction), 0.36f);
    EXPECT_EQ(Get(StatTypes::Block), 9);
    hero.Ascension = 3;
    EXPECT_EQ(Get(StatTypes::Block), 4) << "a faulty trait takes the others along";
    EXPECT_EQ(TestLog::Lines("Exception in GetTraitBonus").size(), 1u);

    const auto* trait = gameData.GetItem<SO_TraitsData>("trait_a");
    data::TraitsDataT nameless{.ScriptId = "sturdy", .LootQuality = static_cast<data::LootQuality>(-1)};
    EXPECT_EQ(HeroStatsUtility::TryGetTraitVariableValue("share", trait, gameData), 0.2f);
    EXPECT_FALSE(HeroStatsUtility::TryGetTraitVariableValue("share", &nameless, gameData));
}

TEST_F(HeroRulesTest, UpgradesAreReleasedStepByStep)
{
    const auto step = [](int level) {
        return data::HeroStatUpgradeTableDataT{
            .BonusMins = {0.1f, 0}, .BonusMaxes = {0.2f, 0.1f}, .BonusAllocations = {1, 1}, .BonusLevel = level};
    };
    gameData.Add<SO_HeroStatUpgradeTableData>({{"upgrades", {step(3), step(8), step(20), step(5)}}});
    gameData.Add<SO_HeroLevelData>(
        {{"1", std::vector<data::HeroLevelDataT>(5)}, {"2", std::vector<data::HeroLevelDataT>(5)}});
    hero.Randomization.StatUpgradeTableId = "upgrades";
    hero.Randomization.UpgradeStatTypes = {StatTypes::MaxHealth, StatTypes::Armor};
    hero.Randomization.StatUpgradeBonusParams = {0.5f, 1};

    // Each step adds a quarter: 1100 * 0.15 / 4 = 41.25, and 130 * 0.1 / 4 = 3.25.
    EXPECT_EQ(Get(StatTypes::MaxHealth, StatSourceFlag::Upgrade), 41);
    EXPECT_EQ(Get(StatTypes::Armor, StatSourceFlag::Upgrade), 3);
    hero.Evo = 2;
    EXPECT_EQ(Get(StatTypes::MaxHealth, StatSourceFlag::Upgrade), 82)
        << "the level 5 step comes after one that is locked";

    hero.Randomization.StatUpgradeBonusParams = {0.5f};
    EXPECT_EQ(Get(StatTypes::Armor, StatSourceFlag::Upgrade), 0);
    EXPECT_EQ(TestLog::Lines("Exception in GetUpgradeBonus").size(), 1u);
}

TEST_F(HeroRulesTest, EquipmentGivesPrimaryAndSubStatsAndSets)
{
    const auto health = StatTypes::PercentMaxHealthIncrease, armor = StatTypes::PercentArmorReduction;
    gameData.Add<SO_EquipmentLevels>(
        {{"2", {{.Level = 1, .MaxHealthIncreasePercent = 0.1f}, {.Level = 3, .MaxHealthIncreasePercent = 0.25f}}}});
    gameData.Add<SO_EquipmentSubStats>(
        {{"Armor", {{.Star = 1, .SubstatValues = {9}}, {.Star = 2, .SubstatValues = {10, 20}}}}});
    gameData.Add<SO_EquipmentSets>({{"pair", {.SlotCount = 2, .StatBonus = armor, .StatBonusAmount = 0.1f}},
                                    {"four", {.SlotCount = 4, .StatBonus = StatTypes::Armor, .StatBonusAmount = 50}}});
    const EquipmentInfo piece{
        .set = "pair",
        .star = 2,
        .level = 3,
        .primaryStat = health,
        .subStats = {{StatTypes::Armor, 1}, {StatTypes::Armor, 0}, {StatTypes::Armor, -1}, {StatTypes::Armor, 2}}};
    std::vector<EquipmentInfo> pieces = {
        piece, {.set = "four", .primaryStat = StatTypes::Armor}, piece, {.set = "four"}, piece, piece, piece};
    const auto total = [&](StatTypes stat) { return EquipmentUtility::GetEquippedStatTotal(pieces, stat, gameData); };
    EXPECT_FLOAT_EQ(total(health), 1.25f);
    EXPECT_EQ(total(StatTypes::Armor), 150);
    EXPECT_FLOAT_EQ(total(armor), 0.19f) << "each complete set takes its part of the rest";

    const auto sets = EquipmentUtility::GetSetBonusDataList(pieces, gameData, false);
    ASSERT_EQ(sets.size(), 2u);
    EXPECT_EQ(sets[1].setId, "four");
    EXPECT_EQ(sets[1].piecesOfGearInSet, 2);
    EXPECT_EQ(EquipmentUtility::GetCompletedSetsOfType(pieces, "pair", gameData), 2);
    EXPECT_EQ(EquipmentUtility::GetCompletedSetsOfType(pieces, "four", gameData), 0);
}

TEST_F(HeroRulesTest, CapsAndCostsFollowTheTables)
{
    gameData.Add<SO_HeroEvolutionData>(
        {{"3", {{.EvolutionLevel = 1, .MaxHeroLevel = 20, .HeroCPCostModifier = 2}, {.EvolutionLevel = 4}}}});
    gameData.Add<SO_HeroAscensionData>(
        {{"3", {{.AscensionLevel = 3, .MinEvolutionLevel = 1}, {.AscensionLevel = 4, .MinEvolutionLevel = 2}}}});
    gameData.Add<SO_HeroSkillRankData>({{"3",
                                         {{.SkillRankLevel = 2, .MinAscensionLevel = 1, .MinEvolutionLevel = 1},
                                          {.SkillRankLevel = 3, .MinAscensionLevel = 3, .MinEvolutionLevel = 1}}}});
    const auto* row = gameData.GetItem<SO_HeroData>("hero_a");
    EXPECT_EQ(HeroUtility::GetMaxEvolution(3, gameData), 4);
    EXPECT_EQ(HeroUtility::GetMaxEvolution(5, gameData), 0);
    EXPECT_EQ(HeroUtility::GetMaxAscension(3, 1, gameData), 3);
    EXPECT_EQ(HeroUtility::GetMaxSkillRank(3, 1, 2, gameData), 2);
    EXPECT_EQ(HeroUtility::GetLevelCap(row, 1, gameData), 20);
    EXPECT_EQ(HeroUtility::GetAscensionData(3, hero.Ascension, gameData)->AscensionLevel, 3);

    EXPECT_EQ(HeroUtility::GetBaseCost(hero, gameData), 12);
    EXPECT_EQ(TestLog::Lines("Hero missing ascension data").size(), 1u);
    gameData.Add<SO_HeroStatsAscensionData>({{"hero_a",
                                              {{.AscensionLevel = 2,
                                                .HeroCPCostModifier = -1,
                                                .StatTypes = {StatTypes::DeployCostFlatReduction},
                                                .StatValues = {2.9f}}}}});
    EXPECT_EQ(HeroUtility::GetAdjustedCost(hero, {gameData, skills, *variables}), 9);

    gameData.Add<SO_HeroProgressionNormalizer>(
        {{"normal", {.Level = 20, .Evolution = -1, .Skill = 3, .Ascension = -1}}});
    const auto same = HeroUtility::NormalizeHeroProgression({hero}, {}, gameData);
    const auto normal = HeroUtility::NormalizeHeroProgression({hero}, {.Normalizer = "normal"}, gameData);
    EXPECT_EQ(same[0], hero);
    EXPECT_EQ(normal[0].Level, 20);
    EXPECT_EQ(normal[0].Ascension, 2);
    EXPECT_EQ(normal[0].Skill, 3);
}
