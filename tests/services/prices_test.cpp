// Tests the short texts of game data, such as prices, and how amounts are shown.
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "ZorvikCore/Format.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "tests/support/SampleGameTest.h"

static std::string Written(const CurrencyPairs& pairs)
{
    std::string text;
    for (const auto& [id, quantity] : pairs) text += id + " " + std::to_string(quantity) + ";";
    return text;
}

TEST(Parsing, ReadsPrices)
{
    const std::pair<const char*, const char*> cases[] = {{"gold 100|gems 5", "gold 100;gems 5;"},
                                                         {"gold 100, gems 5", "gold 100;gems 5;"},
                                                         {"gold 100 gems 5", "gold 100;gems 5;"},
                                                         {"gems 5, gems 5", "gems 5;gems 5;"},
                                                         {"gold 0, gold -3, gold (5), gold 1.5", ""},
                                                         {"gold $7, gold 1e2", "gold 7;gold 100;"},
                                                         {"gold, gems 5, ,", "gems 5;"},
                                                         {"", ""}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Written(Parsing::ParseCurrencyRequirements(text)), expected) << text;
}

TEST(Parsing, ReadsRewards)
{
    using enum LootReward::LootType;
    const std::pair<const char*, LootReward> cases[] = {{"currency gold", {Currency, "gold", 1}},
                                                        {" CURRENCY gold 5 ", {Currency, "gold", 5}},
                                                        {"currency gold x", {Currency, "gold", 1}},
                                                        {"hero hero_a -5", {Hero, "hero_a", -5}},
                                                        {"currency  gold 5", {Currency, "", 1}}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(Parsing::ParseLootRewardsFromString(text), expected) << text;
    EXPECT_EQ(TestLog::Complaints(), "");

    EXPECT_EQ(Parsing::ParseLootRewardsList({"hero h1", "bad", "treasury t1 1", "tome t1 2"}),
              (LootRewards{{Hero, "h1", 1}, {Tome, "t1", 2}}));
    EXPECT_EQ(TestLog::Lines("Invalid Rewards string format").size(), 1u);
    EXPECT_EQ(TestLog::Lines("Invalid Rewards Type").at(0).Field("reward param"), "treasury");

    std::map<int, LootReward> days;
    Parsing::ParseLootRewardOverride({"3 currency gold 50", "x currency gold 5", "currency"}, days);
    EXPECT_EQ(days, (std::map<int, LootReward>{{3, {Currency, "gold", 50}}, {0, {Currency, "gold", 5}}}));

    std::map<std::string, int> loot;
    Parsing::ParseLootString("h1 2, h2, h1 3, a|b 2", loot);
    EXPECT_EQ(loot, (std::map<std::string, int>{{"h1", 5}, {"h2", 1}, {"a|b", 2}}));
}

TEST(Amounts, AreShortened)
{
    const std::pair<std::int64_t, const char*> cases[] = {
        {999, "999"},           {1000, "1k"},          {1999, "1.99k"},
        {2100, "2.09k"},        {999'999, "999.99k"},  {1'000'000, "1m"},
        {999'999'999, "1000m"}, {1'999'999'999, "1b"}, {1'000'000'000'000, "1000b"},
        {-2500, "-2,500"}};
    for (const auto& [amount, expected] : cases) EXPECT_EQ(Currency::PrettifyQuantity(amount, true), expected);
    EXPECT_EQ(Currency::PrettifyQuantity("hard_currency", 12'345), "12,345");
    EXPECT_EQ(Currency::PrettifyQuantity("soft_currency", 12'345), "12.34k");
    EXPECT_EQ(Currency::PrettifyQuantity(1000.f, true), "1000");
    EXPECT_EQ(Currency::PrettifyQuantity(1500.f, true), "1.5k");
    EXPECT_EQ(Currency::PrettifyQuantity(1'000'000.f, true), "1000k");

    SetNumberMarks(NumberMarks::CommaAndSpace);
    EXPECT_EQ(Currency::PrettifyQuantity(2.9f, true), "2,9");
    SetNumberMarks(NumberMarks::PointAndComma);
}

TEST_F(SampleGame, PricesAreReadable)
{
    const auto price = [](const char* cost) {
        return Currency::BuildCostString(Currency::ParseCurrencyRequirements(cost),
                                         &Currency::SpritedCurrencyCostBuilder, true, ", ");
    };
    EXPECT_EQ(price("soft_currency 1500, hard_currency 5"), "<sprite name=icon-gold> 1.5k, <sprite name=icon-gem> 5");
    EXPECT_EQ(price(""), "Free");
    EXPECT_EQ(Currency::GetName(*Currency::GetData("hard_currency"), 1), "Gem");
    EXPECT_EQ(Currency::GetName(*Currency::GetData("hard_currency"), 2), "Gems");

    // Generic materials become those of the hero's element and role.
    const data::HeroSkillRankDataT rank{.Cost = "element_shard 3, skill_potion_role_token_t1 2, soft_currency 1"};
    EXPECT_EQ(Written(Parsing::ParseRankUpSkillRequirements("hero_moss_healer", rank)),
              "nature_shard 3;healer_notes 2;soft_currency 1;");
    EXPECT_EQ(Written(Parsing::ParseRankUpSkillRequirements("hero_nobody", rank)),
              "element_shard 3;skill_potion_role_token_t1 2;soft_currency 1;");
}
