#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/StandardParser.h"
#include "sample/game_server/Objectives.h"
#include "tools/gamedata/checks/Checks.h"
#include <algorithm>
#include <regex>

using nlohmann::json;

static void CheckScaling(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey evolutions = RowsOf(families, "HeroEvolutionData");
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
    {
        const auto steps = evolutions.find(std::to_string(row->value.value("NatStar", 0)));
        std::size_t last = 0;
        if (steps != evolutions.end())
            for (const json& step : steps->second->value)
                last = std::max(last, step.value("EvolutionLevel", std::size_t{0}));
        if (row->value.value("HeroScalingIDs", json::array()).size() < last)
            mistakes.Add(row->place + ".HeroScalingIDs",
                         "expected one for each of " + std::to_string(last) + " evolutions");
    }
}

// Finds heroes without a row for a skill rank that they can reach: from then on, no battle would start with them.
static void CheckSkillRanks(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey steps = RowsOf(families, "HeroSkillRankData"), ranks = RowsOf(families, "HeroStatsSkillRankData");
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
    {
        const auto next = steps.find(std::to_string(row->value.value("NatStar", 0)));
        const auto isReached = [&](int rank) {
            return next != steps.end() && std::ranges::any_of(next->second->value, [&](const json& step) {
                       return step.value("SkillRankLevel", 0) == rank && step.value("MinAscensionLevel", 0) >= 0 &&
                              step.value("MinEvolutionLevel", 0) >= 0;
                   });
        };
        const Row& own = *ranks.at(hero);
        for (int rank = 1; rank == 1 || isReached(rank); rank++)
            if (std::ranges::none_of(own.value, [&](const json& one) { return one.value("SkillRank", 0) == rank; }))
                mistakes.Add(own.place, "has no SkillRank " + std::to_string(rank));
    }
}

static void CheckBooks(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    Names found;
    for (const auto& [key, row] : RowsOf(families, "LootTableData"))
        ForEachObject(row->value, "",
                      [&](const json& item, const std::string&) { found.insert(TextOf(item, "HeroKey")); });
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
        if (row->value.value("Summonable", false) && !found.contains(hero))
            mistakes.Add(row->place, "is in no book: \"heroes_rgb_" + std::to_string(row->value.value("NatStar", 0)) +
                                         " +\" in LootTableData adds her");
}

// Finds loot that only ever leads to more loot: opening it would never end.
static void CheckLoot(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey tables = RowsOf(families, "LootTableData");
    Names ending;
    const auto isDrawn = [](const json& entry) {
        return entry.value("Weighting", 0) > 0 || !TextOf(entry, "WeightBonusFormula").empty();
    };
    const auto ends = [&](const json& entry) {
        const std::string next = TextOf(entry, "LootTableKey");
        return isDrawn(entry) && (next.empty() || ending.contains(next.substr(0, next.find_first_of(" ,"))));
    };
    for (std::size_t before = 1; before != ending.size();) // until no more are found
    {
        before = ending.size();
        for (const auto& [key, table] : tables)
            if (std::ranges::none_of(table->value, isDrawn) || std::ranges::any_of(table->value, ends))
                ending.insert(key);
    }
    for (const auto& [key, table] : tables)
        if (!ending.contains(key)) mistakes.Add(table->place, "always leads back to itself");
}

// Finds offers and quests that players could take again and again for nothing.
static void CheckGifts(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, row] : RowsOf(families, "StoreOfferData"))
        ForEachObject(row->value, row->place, [&](const json& offer, const std::string& place) {
            const bool isSoldHere = TextOf(offer, "NftTomeOfferId").empty() &&
                                    TextOf(offer, "NftGlobalTomeOfferId").empty() &&
                                    TextOf(offer, "Aisle") != "marketplace";
            const auto has = [&](const char* member, const std::string& condition) {
                return TextOf(offer, member).find(condition) != std::string::npos;
            };
            const bool endsItself = // since the player then has what it gives
                has("ConditionsHide", "has_purchased " + key) || has("ConditionsShow", "has_not_purchased " + key) ||
                has("ConditionsHide", "has_hero ") || has("ConditionsShow", "hero_is_unowned ");
            if (isSoldHere && !endsItself && TextOf(offer, "Price").empty() && offer.value("MaxNumPurchases", 0) < 1)
                mistakes.Add(place, "is free without end: needs a Price or MaxNumPurchases");
        });
    for (const auto& [key, quest] : RowsOf(families, "QuestData"))
        if (quest->value.value("Repeatable", 0) > 0 && quest->value.value("ObjectiveValue", 0) < 1 &&
            !quest->value.value("Reward", json()).empty())
            mistakes.Add(quest->place, "pays again and again: needs an ObjectiveValue");
}

// Finds quests that would never progress, since nobody counts their objective.
static void CheckObjectives(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    std::vector<std::string> counted;
    for (const data::QuestObjective objective : data::EnumValuesQuestObjective())
        if (IsCounted(objective)) counted.emplace_back(data::EnumNameQuestObjective(objective));
    for (const auto& [key, quest] : RowsOf(families, "QuestData"))
        if (const std::string name = TextOf(quest->value, "Objective");
            std::ranges::count(counted, name) == 0 && quest->value.value("ObjectiveValue", 0) > 0)
            mistakes.Add(quest->place + ".Objective",
                         name.empty() ? "is needed" : "nobody counts " + name + DidYouMeanOneOf(name, counted));
}

// Finds times between two points of energy that the game would read as 0: the next point would always be due.
static void CheckEnergy(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey constants = RowsOf(families, "ConstantsData");
    if (constants.empty()) return;
    for (const std::string kind : {"", "pvp_", "equip_"})
    {
        const std::string name = kind + "energy_regen_time_in_hours";
        const auto row = constants.find(name);
        if (float hours = 0; row == constants.end())
            mistakes.Add("ConstantsData", "has no " + name);
        else if (!StandardParser::ParseFloat(TextOf(row->second->value, "Value"), hours) || hours < 0.001f)
            mistakes.Add(row->second->place, "expected at least 0.001 hours");
    }
}

// Finds account levels that nobody would get past, since the next one is missing.
static void CheckAccountLevels(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey levels = RowsOf(families, "AccountLevelData");
    for (std::size_t level = 1; level <= levels.size(); level++)
        if (!levels.contains(std::to_string(level)))
            return mistakes.Add("AccountLevelData", "has no level " + std::to_string(level));
}

// Finds times that the game can't read, and timespans that are never open.
static void CheckTimes(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    static const std::regex date(R"(\d{4}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])(-\d{1,2})?)"),
        weekday(R"((mon|tues|wednes|thurs|fri|satur|sun)day(-\d{1,2})?)", std::regex::icase);
    for (const auto& [key, row] : RowsOf(families, "TimespanData"))
    {
        const std::string begin = TextOf(row->value, "StartDate"), end = TextOf(row->value, "EndDate");
        const bool areDates = (begin.empty() || std::regex_match(begin, date)) && std::regex_match(end, date);
        if (!areDates && !(std::regex_match(begin, weekday) && std::regex_match(end, weekday)))
            mistakes.Add(row->place, "expected two dates, such as 20240105-18, or two days of the week");
        if (areDates && end.substr(0, 8) < begin.substr(0, 8)) mistakes.Add(row->place, "ends before it begins");
    }
    for (const auto& [key, row] : RowsOf(families, "CampaignData"))
        if (TextOf(row->value, "UnlockDuration").find_first_not_of("0123456789: ") != std::string::npos)
            mistakes.Add(row->place + ".UnlockDuration", "expected \"45\", \"2:30\" or \"1:2:30\"");
}

// Finds misspelt ids in letters, whose title and body may also be texts of their own.
static void CheckLetters(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey texts = RowsOf(families, "StringData");
    for (const auto& [key, letter] : RowsOf(families, "MailboxesData"))
        for (const char* member : {"Title", "Body"})
            if (const std::string text = TextOf(letter->value, member);
                text.find('_') != text.npos && text.find_first_of(" /") == text.npos && !texts.contains(text))
                mistakes.Add(letter->place + "." + member, "there is no " + text + " in StringData");
}

// Finds lists that are shorter than the one to whose entries they belong.
static void CheckPairs(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    static constexpr struct
    {
        const char *family, *list, *values;
    } pairs[] = {{"EquipmentBurns", "BurnCurrency", "BurnCurrencyValues"},
                 {"EquipmentBurns", "FusionCurrency", "FusionCurrencyValues"},
                 {"HeroBurns", "BurnCurrency", "BurnCurrencyValues"},
                 {"HeroPersonalitiesData", "StatTypes", "StatValues"},
                 {"HeroStatsAscensionData", "StatTypes", "StatValues"},
                 {"LevelData", "TimespanLimitedRewards", "TimespanLimitedRewardsTimespanIds"}};
    for (const auto& [family, list, values] : pairs)
        for (const auto& [key, row] : RowsOf(families, family))
            ForEachObject(row->value, row->place, [&](const json& item, const std::string& place) {
                if (item.value(values, json()).size() < item.value(list, json()).size())
                    mistakes.Add(place + "." + values, std::string("expected one for each of ") + list);
            });
}

void CheckProgress(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    CheckScaling(families, mistakes);
    CheckSkillRanks(families, mistakes);
    CheckBooks(families, mistakes);
    CheckLoot(families, mistakes);
    CheckGifts(families, mistakes);
    CheckObjectives(families, mistakes);
    CheckEnergy(families, mistakes);
    CheckAccountLevels(families, mistakes);
    CheckTimes(families, mistakes);
    CheckLetters(families, mistakes);
    CheckPairs(families, mistakes);
}
