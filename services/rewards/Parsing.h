#pragma once
// Parses the short texts in which game data write rewards and prices.
//
//     Parsing::ParseLootRewardsList(quest->Reward)                 // "currency gold 50", "hero hero_moss_healer"
//     Parsing::ParseCurrencyRequirements("gold 100|gems 5")        // also with "," in place of "|"
//
// Malformed rewards are logged and skipped, malformed prices only skipped. Include LootReward.h to use the results.
#include "ZorvikCore/Text.h"
#include "services/wallet/CurrencyPair.h"
#include <map>
#include <optional>
#include <string_view>

struct LootReward;

namespace data
{
struct HeroAscensionDataT;
struct HeroSkillRankDataT;
} // namespace data

struct Parsing
{
    // Parse "TYPE ID [AMOUNT]". The type is loottable, currency, hero, tome or equipment.
    static std::optional<LootReward> ParseLootRewardsFromString(std::string_view reward);
    static std::vector<LootReward> ParseLootRewardsList(const std::vector<Text>& rewards);

    // Parses "DAY TYPE ID [AMOUNT]", and adds the rewards to the map, by day.
    static void ParseLootRewardOverride(const std::vector<Text>& input, std::map<int, LootReward>& lootOverrides);

    // Skips currencies without a positive quantity.
    static CurrencyPairs ParseCurrencyRequirements(std::string_view requirements);
    static CurrencyPairs ParseCurrencyRequirements(const std::vector<Text>& items);

    // Parses "ID [QUANTITY], ...", and adds the quantities to those already in `results`.
    static void ParseLootString(std::string_view loot, std::map<std::string, int>& results);

    // Return the price in the materials of this hero's element and role.
    static CurrencyPairs ParseRankUpSkillRequirements(std::string_view heroId, const data::HeroSkillRankDataT& rank);
    static CurrencyPairs ParseAscensionRequirements(std::string_view heroId, const data::HeroAscensionDataT& step);
};
