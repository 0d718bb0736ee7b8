#pragma once
// The short texts in which game data write rewards and prices.
//
//     Parsing::ParseLootRewardsList(quest->Reward)                 // "currency gold 50", "hero hero_moss_healer"
//     Parsing::ParseCurrencyRequirements("gold 100|gems 5")        // also with "," in place of "|"
//
// What is malformed is logged and left out; the rest is read. Include LootReward.h for what comes of it.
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
    // "TYPE ID [AMOUNT]": loottable, currency, hero, tome or equipment.
    static std::optional<LootReward> ParseLootRewardsFromString(std::string_view reward);
    static std::vector<LootReward> ParseLootRewardsList(const std::vector<Text>& rewards);

    // "DAY TYPE ID [AMOUNT]": adds to the rewards by day.
    static void ParseLootRewardOverride(const std::vector<Text>& input, std::map<int, LootReward>& lootOverrides);

    // Only currencies of which something is wanted.
    static CurrencyPairs ParseCurrencyRequirements(std::string_view requirements);
    static CurrencyPairs ParseCurrencyRequirements(const std::vector<Text>& items);

    // "ID [QUANTITY], ...": adds to what is there already.
    static void ParseLootString(std::string_view loot, std::map<std::string, int>& results);

    // The price in the materials of this hero's element and role.
    static CurrencyPairs ParseRankUpSkillRequirements(std::string_view heroId, const data::HeroSkillRankDataT& rank);
    static CurrencyPairs ParseAscensionRequirements(std::string_view heroId, const data::HeroAscensionDataT& step);
};
