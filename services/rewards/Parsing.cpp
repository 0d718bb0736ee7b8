#include "services/rewards/Parsing.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "services/rewards/LootReward.h"
#include <charconv>

// Trims the text and splits it at every single blank: two in a row make an empty word.
static std::vector<std::string> Words(std::string_view text)
{
    return Split(Trim(text), " ", EmptyParts::Keep);
}

// Accepts only digits and an optional sign; prices are parsed more leniently.
static bool ReadAmount(std::string_view text, int& amount)
{
    if (text.starts_with('+')) text.remove_prefix(1);
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    amount = value;
    return true;
}

static void Complain(std::string_view message, const char* field, std::string_view value)
{
    Logger::Error(message, Owner::Tag10, {{field, std::string(value)}});
}

// --- Rewards

std::optional<LootReward> Parsing::ParseLootRewardsFromString(std::string_view reward)
{
    using enum LootReward::LootType;
    static const std::map<std::string, LootReward::LootType, std::less<>> types{
        {"loottable", LootTable}, {"currency", Currency}, {"hero", Hero}, {"tome", Tome}, {"equipment", Equipment}};
    const auto words = Words(reward);
    if (words.size() < 2)
    {
        Complain("Invalid Rewards string format", "reward string", reward);
        return {};
    }
    const auto type = types.find(ToLower(words[0]));
    if (type == types.end())
    {
        Complain("Invalid Rewards Type", "reward param", words[0]);
        return {};
    }
    int amount = 1;
    if (words.size() > 2) ReadAmount(words[2], amount);
    return LootReward(type->second, words[1], amount);
}

std::vector<LootReward> Parsing::ParseLootRewardsList(const std::vector<Text>& rewards)
{
    std::vector<LootReward> list;
    for (const Text& text : rewards)
        if (auto reward = ParseLootRewardsFromString(text)) list.push_back(std::move(*reward));
    return list;
}

void Parsing::ParseLootRewardOverride(const std::vector<Text>& input, std::map<int, LootReward>& lootOverrides)
{
    for (const Text& text : input)
    {
        const std::string_view entry = Trim(text);
        const auto blank = entry.find(' ');
        if (blank == entry.npos)
        {
            Complain("Invalid Rewards string format", "input string", text);
            continue;
        }
        int day = 0;
        if (!ReadAmount(entry.substr(0, blank), day)) Complain("Could not parse day", "input string", text);
        if (auto reward = ParseLootRewardsFromString(entry.substr(blank + 1)))
            lootOverrides.insert_or_assign(day, std::move(*reward));
    }
}

void Parsing::ParseLootString(std::string_view loot, std::map<std::string, int>& results)
{
    for (const std::string& entry : Split(loot, ",", EmptyParts::Keep))
    {
        const auto words = Words(entry);
        int quantity = 1;
        if (words.size() > 1 && !StandardParser::ParseInt(words[1], quantity))
            Complain("Could not parse item quantity", "loot", loot);
        results[words.empty() ? "" : words[0]] += quantity;
    }
}

// --- Prices

static void AddPrices(std::string_view item, CurrencyPairs& prices)
{
    const auto words = Words(item);
    for (std::size_t i = 0; i + 1 < words.size(); i += 2)
        if (int quantity = 0; StandardParser::ParseInt(words[i + 1], quantity) && quantity > 0)
            prices.push_back({std::string(Trim(words[i])), quantity});
}

CurrencyPairs Parsing::ParseCurrencyRequirements(std::string_view requirements)
{
    CurrencyPairs prices;
    for (const std::string& item : Split(requirements, "|,")) AddPrices(item, prices);
    return prices;
}

CurrencyPairs Parsing::ParseCurrencyRequirements(const std::vector<Text>& items)
{
    CurrencyPairs prices;
    for (const Text& item : items) AddPrices(item, prices);
    return prices;
}
