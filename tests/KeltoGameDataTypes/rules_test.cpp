// What is read from a few rows of game data: constants, variants, texts, conditions and scores.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "KeltoGameDataTypes/schema/equipment_tables.h"
#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/schema/heroprogress_tables.h"
#include "KeltoGameDataTypes/schema/strings_tables.h"
#include "KeltoGameDataTypes/schema/tuning_tables.h"
#include "ZorvikCore/TimeService.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace data;

static void AddConstants(TestGameData& gameData, const std::map<std::string, std::string>& values)
{
    std::map<std::string, ConstantsDataT> rows;
    for (const auto& [key, value] : values) rows[key].Value = value;
    gameData.Add<SO_ConstantsData>(rows);
}

TEST(Constants, ReadNumbersAndLists)
{
    TestGameData gameData;
    AddConstants(gameData, {{"potential_max_hero_score", "100 | 200|300"},
                            {"elemental_mat_tiers", "a|b,c"},
                            {"pvp_intro_tutorials", "a,b,,c"},
                            {"game_speeds", "1,1.5,2"},
                            {"pvp_boost_cost_flat", " 10 , 20 ,x"},
                            {"leaderboard_tier_icons", "icon_a|icon_b"},
                            {"icon_b", "silver"},
                            {"text_MaxHealth", "label_health"},
                            {"max_heroes_on_a_team", "six"}});
    const Constants constants(gameData);
    EXPECT_EQ(constants.GetPotentialMaxHeroScore(2), 200);
    EXPECT_EQ(constants.GetPotentialMaxHeroScore(0), -1);
    EXPECT_EQ(constants.GetPotentialMaxHeroScore(4), -1);
    EXPECT_EQ(constants.ElementalMaterialTiers(), (std::vector<std::string>{"a", "b,c"}));
    EXPECT_EQ(constants.GetPvpIntroTutorials(), (std::vector<std::string>{"a", "b", "c"}));
    EXPECT_EQ(constants.GetGameSpeeds(), (std::vector<float>{1, 1.5, 2}));
    EXPECT_EQ(constants.GetPvpBoostCostFlat(), (std::vector<int>{10, 20, 0}));
    EXPECT_EQ(constants.GetLeaderboardTierIcon(1), "silver");
    EXPECT_EQ(constants.GetLeaderboardTierIcon(2), "");
    EXPECT_EQ(constants.GetCoreStatLabelStringId(StatTypes::MaxHealth), "label_health");
    EXPECT_EQ(constants.MaxHeroesOnATeam(), 0);
    EXPECT_EQ(TestLog::Complaints(), "");

    EXPECT_EQ(constants.AscensionSpriteId(), "");
    const auto line = TestLog::Lines("Error attempting to get constants item value").at(0);
    EXPECT_EQ(line.Field("Failure Reason"), "Missing Key in Constants Data");
    EXPECT_EQ(line.Field("Key"), "ascension_sprite_id");
    EXPECT_EQ(line.Field("Context"), "AscensionSpriteId");
    EXPECT_EQ(Constants().PvPTeamSize(), 0) << "without any game data";
}

namespace
{
struct TestGroups : IHasAbDataConfig
{
    AbTests tests;
    const AbTests& GetActiveNonDefaultTestTypes() const override { return tests; }
};
} // namespace

TEST(AbGameData, ChoosesTheVariantOfThePlayersFirstGroup)
{
    struct Variant
    {
        AbTestTypes AbTestType;
        int number;
    };
    using enum AbTestTypes;
    const std::vector<Variant> rows{{StarterLancer, 1}, {StarterOrc, 2}, {DefaultData, 3}, {StarterOrc, 4}};
    const struct
    {
        AbTests tests;
        std::vector<int> chosen;
    } cases[] = {{{}, {3}},
                 {{NoSilva}, {3}},
                 {{StarterOrc, StarterLancer}, {2, 4}},
                 {{NoSilva, StarterLancer}, {1}},
                 {{DefaultData, StarterOrc}, {2, 4}}};
    for (const auto& c : cases)
    {
        std::vector<int> chosen;
        for (const Variant* row : AbDataUtility::GetItems(rows, c.tests)) chosen.push_back(row->number);
        EXPECT_EQ(chosen, c.chosen);
        EXPECT_EQ(AbDataUtility::GetItem(rows, c.tests)->number, c.chosen[0]);
    }
    EXPECT_EQ(AbDataUtility::GetItem(std::vector<Variant>{{NoSilva, 1}}, {StarterOrc}), nullptr);
}

TEST(StringData, FindsTheTextOfALanguage)
{
    const auto row = [](const char* file, Text text) {
        StringDataT made;
        made.Filename = file;
        made.Text = text;
        return made;
    };
    const SO_StringData texts(FileOf<std::vector<StringDataT>>(
        {{"play", {row("menu_en", "Play"), row("menu_FR", nullptr), row("old_fr", "Jouer"), row("new_fr", "Joue")}}}));
    const struct
    {
        const char* id;
        Language language;
        const char* text;
    } cases[] = {{"play", Language::English, "Play"},       {"play", Language::French, "Jouer"},
                 {"play", Language::German, nullptr},       {"play", Language::None, nullptr},
                 {"play", Language::NumLanguages, nullptr}, {"stop", Language::English, nullptr}};
    for (const auto& c : cases)
    {
        std::string text = "before";
        EXPECT_EQ(StringDataUtility::GetLocalizedString(&texts, c.id, c.language, text), c.text != nullptr);
        EXPECT_EQ(text, c.text ? c.text : "");
    }
    EXPECT_EQ(StringDataUtility::GetLanguageForLanguageCode("pt"), Language::Portuguese);
    EXPECT_EQ(StringDataUtility::GetLanguageForLanguageCode("FR"), Language::None);
}

TEST(Conditions, MustAllBeMet)
{
    ConditionsChecker checker;
    std::vector<std::string> asked;
    const auto hasHero = [&](const std::vector<std::string>& arguments, const Any&) {
        ValidationResult result;
        if (!ConditionsChecker::CheckArgCount("has_hero", 1, arguments, result.hadError)) return result;
        asked.push_back(arguments[0]);
        result.success = arguments[0].starts_with("mine");
        return result;
    };
    checker.AddValidator("has_hero", hasHero);

    const struct
    {
        const char* text;
        bool isMet, hadError, isValid;
    } cases[] = {{"", false, false, true},
                 {" ,|,", true, false, true},
                 {"Has_Hero MineA | has_hero mineb", true, false, true},
                 {"has_hero minea,has_hero other", false, false, true},
                 {"has_hero a b", false, false, false},
                 {"nothing_registered 1, has_hero minea", false, true, false}};
    for (const auto& c : cases)
    {
        bool hadError = !c.hadError;
        EXPECT_EQ(checker.HasMetAllConditions(c.text, false, {}, &hadError), c.isMet) << c.text;
        EXPECT_EQ(hadError, c.hadError) << c.text;
        EXPECT_EQ(checker.IsConditionValid(c.text), c.isValid) << c.text;
    }

    asked.clear();
    EXPECT_TRUE(checker.HasMetACondition({nullptr, "has_hero other"}, true, false));
    EXPECT_FALSE(checker.HasMetACondition({nullptr, "has_hero other"}, false, false));
    EXPECT_TRUE(checker.HasMetAllConditions(std::vector<Text>{nullptr, "has_hero mine"}));
    EXPECT_EQ(asked, (std::vector<std::string>{"other", "mine"}));
}

TEST(Conditions, KnowTheDayOfTheWeek)
{
    ManualClock clock(DateTime(2024, 5, 7, 23, 59, 59).Ticks()); // a Tuesday
    ConditionsChecker checker;
    Conditions::AddValidators(checker);
    EXPECT_FALSE(checker.HasMetAllConditions("is_weekday tue", false)) << "nobody knows the time";
    ServicesManager::Set<TimeService>(Make<TimeService>());
    EXPECT_TRUE(checker.HasMetAllConditions("is_weekday Mon tue", false));
    EXPECT_FALSE(checker.HasMetAllConditions("is_weekday wednesday", false));
    EXPECT_FALSE(checker.IsConditionValid("is_weekday"));
}

namespace
{
// One hero of three stars that reaches level 11, and round numbers everywhere.
struct Score : testing::Test
{
    TestGameData gameData;

    Score()
    {
        AddConstants(gameData, {{"hero_score_multiplier", "1"},
                                {"potential_max_hero_score", "1|2|100"},
                                {"hero_score_scaling_weight", "1"},
                                {"hero_score_ascension_weight", "1"},
                                {"hero_score_max_ascension", "4"},
                                {"hero_score_skill_rank_weight", "1"},
                                {"hero_score_max_skill_rank", "10"},
                                {"hero_score_trait_weight", "1"},
                                {"hero_score_individual_trait_value", "1|2|3|4|5|10"},
                                {"equipment_score_potential_max_score", "80"},
                                {"equipment_score_potential_set_score", "8"},
                                {"equipment_score_scaling_weight", "1"},
                                {"equipment_score_rarity_weight", "1"},
                                {"equipment_score_star_weight", "1"},
                                {"equipment_score_ascension_weight", "1"},
                                {"equipment_score_max_level", "10"},
                                {"equipment_score_max_rarity", "8"},
                                {"equipment_score_max_star_level", "5"},
                                {"equipment_score_max_ascension_level", "1"}});
        HeroDataT hero;
        hero.NatStar = 3;
        hero.HeroScalingIDs = {"scaling", "missing"};
        gameData.Add<SO_HeroData>({{"hero", hero}});
        HeroEvolutionDataT first, again;
        first.EvolutionLevel = again.EvolutionLevel = 1;
        first.MaxHeroLevel = 11;
        again.MaxHeroLevel = 99;
        gameData.Add<SO_HeroEvolutionData>({{"3", {first, again}}});
        HeroScalingDataT scaling;
        scaling.StatMaxPercent = 1;
        gameData.Add<SO_HeroScalingData>({{"scaling", scaling}});
        TraitsDataT common, mythic;
        mythic.LootQuality = LootQuality::Mythic;
        gameData.Add<SO_TraitsData>({{"common", common}, {"mythic", mythic}});
        EquipmentSetsT pair, nothing;
        pair.SlotCount = 2;
        gameData.Add<SO_EquipmentSets>({{"pair", pair}, {"nothing", nothing}});
    }

    int Of(int evolution, int level, int ascension, int skill, const std::vector<Text>& traits = {},
           const std::vector<KeltoSystems::HeroScore::EquipmentScoreData>& equipment = {})
    {
        return KeltoSystems::HeroScore::CalculateVarnoScore(gameData, "hero", evolution, level, ascension, skill,
                                                            traits, equipment);
    }
};
} // namespace

TEST_F(Score, GrowsWithTheHero)
{
    EXPECT_EQ(KeltoSystems::Hero::GetLevelCap("hero", 1, gameData), 11);
    EXPECT_EQ(KeltoSystems::Hero::GetLevelCap("hero", 2, gameData), 0);

    EXPECT_EQ(Of(1, 1, 0, 0), 0);
    EXPECT_EQ(Of(1, 11, 4, 10), 75);
    EXPECT_EQ(Of(1, 11, 4, 10, {"mythic", "unknown", "mythic"}), 100);
    EXPECT_EQ(Of(1, 11, 4, 10, {"mythic", "common"}), 89) << "88.75";
    EXPECT_EQ(Of(1, 6, 0, 0), 12) << "12.5: halves go to the even neighbour";
    EXPECT_EQ(Of(1, 6, 0, 10), 38) << "37.5";

    EXPECT_THROW(Of(0, 1, 0, 0), std::out_of_range);
    EXPECT_THROW(Of(2, 1, 0, 0), std::out_of_range);
    EXPECT_THROW(Of(3, 1, 0, 0), std::out_of_range);
    EXPECT_THROW(KeltoSystems::Hero::GetLevelCap("nobody", 1, gameData), std::out_of_range);
}

TEST_F(Score, GrowsWithEquipment)
{
    using Item = KeltoSystems::HeroScore::EquipmentScoreData;
    const auto of = [&](const std::vector<Item>& items) {
        return KeltoSystems::HeroScore::CalculateEquipmentStore(gameData, items);
    };
    EXPECT_EQ(of({}), 0);
    const Item best{10, LootQuality::Legendary, 5, 1, "pair"};
    EXPECT_FLOAT_EQ(of({best}), 10);
    EXPECT_FLOAT_EQ(of({best, best, best}), 32) << "two of three pieces are a complete set";
    EXPECT_FLOAT_EQ(of({{0, LootQuality::Mythic, 0, 0, "nothing"}}), 10 / 8.0f / 4);
    EXPECT_EQ(Of(1, 6, 0, 0, {}, {best}), 22);
}
