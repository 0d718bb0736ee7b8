#include "services/rewards/LevelLoot.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "services/GameDefs.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/rewards/LootTable.h"
#include "services/rewards/Parsing.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>
#include <numeric>
#include <set>

using enum LootReward::Category;
using LootType = LootReward::LootType;

namespace
{
constexpr std::string_view experience = "account_xp_currency";

enum class LootFrequency
{
    Guaranteed,
    Common,
    Uncommon,
    Rare,
    VeryRare
};

LootFrequency OddsToLootFrequency(float odds)
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    return odds >= 1                                  ? LootFrequency::Guaranteed
           : odds >= defs.CommonRewardsLowestChance   ? LootFrequency::Common
           : odds >= defs.UncommonRewardsLowestChance ? LootFrequency::Uncommon
           : odds >= defs.RareRewardsLowestChance     ? LootFrequency::Rare
                                                      : LootFrequency::VeryRare;
}

float CalculateDisplayPriority(LootType type, LootReward::Category category, float odds)
{
    const float ofType = type == LootType::Hero       ? 100
                         : type == LootType::Tome     ? 95
                         : type == LootType::Currency ? 90
                                                      : 0;
    const float ofCategory = category == FirstClear  ? 10
                             : category == ThreeStar ? 9
                             : category == Limited   ? 8
                             : category == Extra     ? 7
                             : category == Regular   ? 6
                                                     : 0;
    return ofType + ofCategory + 1 - 0.1f * static_cast<float>(OddsToLootFrequency(odds));
}

// A tag: the translation key of its text, and the name of its colour in the set "reward_tags".
struct Tag
{
    const char* key;
    const char* color;
};

constexpr Tag frequencies[] = {{"reward_frequency_guaranteed", "guaranteed"},
                               {"reward_frequency_common", "common"},
                               {"reward_frequency_uncommon", "uncommon"},
                               {"reward_frequency_rare", "rare"},
                               {"reward_frequency_very_rare", "very_rare"}};
constexpr Tag obtained{"reward_obtained", "obtained"};
} // namespace

int LevelLootDisplayData::Entry::GetDisplayAmount() const
{
    if (style == AmountStyle::Sum) return std::accumulate(amounts.begin(), amounts.end(), 0);
    int lowest = 0;
    for (const int amount : amounts)
        if (lowest == 0 || amount < lowest) lowest = amount;
    return lowest;
}

void LevelLootDisplayData::AddReward(const LootReward& reward, bool derivedFromOddsChain, float odds)
{
    const bool isEquipment = reward.Type == LootType::Equipment;
    if (isEquipment) RemoveWorseEquipment(reward);
    const auto known = std::ranges::find_if(_entries, [&](const Entry& entry) {
        return !isEquipment && entry.category == reward.LootCategory && entry.item.GetDisplayId() == reward.Id;
    });
    if (known != _entries.end()) return AddSource(*known, reward.Amount, odds);

    const bool isCurrency = reward.Type == LootType::Currency;
    const AmountStyle style = _isRealLoot || (isCurrency && !derivedFromOddsChain) ? AmountStyle::Sum
                              : isCurrency && reward.Id == experience              ? AmountStyle::Lowest
                                                                                   : AmountStyle::None;
    _entries.push_back({.item = {reward, style != AmountStyle::None}, .category = reward.LootCategory, .style = style});
    AddSource(_entries.back(), reward.Amount, odds);
}

void LevelLootDisplayData::AddSource(Entry& entry, int amount, float odds) const
{
    entry.amounts.push_back(amount);
    entry.odds += odds;
    entry.priority = CalculateDisplayPriority(entry.item.GetLootType(), entry.category, entry.odds);
    if (entry.style != AmountStyle::None) entry.item.SetAmount(entry.GetDisplayAmount());
    Tell(entry);
}

// Tags the reward with its frequency, or with what grants it.
void LevelLootDisplayData::Tell(Entry& entry) const
{
    if (!_isRealLoot && SO_GameDefs::Current().DebugShowExactChanceInLootTag)
        return entry.item.SetTag(Format("{0}", entry.odds));
    Tag tag{"", ""};
    if (!_isRealLoot) tag = frequencies[static_cast<int>(OddsToLootFrequency(entry.odds))];
    if (entry.category == Limited || entry.category == TimespanLimited) tag = {"reward_limited", "limited"};
    if (entry.category == ThreeStar)
        tag = _isRealLoot || _stars < 3 ? Tag{"reward_three_star", "three_stars"} : obtained;
    if (entry.category == FirstClear)
        tag = _isRealLoot || _stars < 1 ? Tag{"reward_first_clear", "first_clear"} : obtained;
    if (!*tag.key) return;
    entry.item.SetTagColor(Level::GetColorSetColor("reward_tags", tag.color));
    entry.item.SetTag(Translate(tag.key));
}

// Removes gear of the same set and slot that has fewer stars. Ids of gear have the form "SET-STARS-QUALITY-SLOT".
void LevelLootDisplayData::RemoveWorseEquipment(const LootReward& better)
{
    const auto parts = Split(better.Id, "-", EmptyParts::Keep);
    int stars = 0;
    if (parts.size() < 4 || !StandardParser::ParseInt(parts[1], stars)) return;
    std::erase_if(_entries, [&](const Entry& entry) {
        const std::string& id = entry.item.GetDisplayId();
        const auto others = Split(id, "-", EmptyParts::Keep);
        int otherStars = 0;
        return entry.category == better.LootCategory && id.find(parts[0]) != std::string::npos &&
               id.find(parts[3]) != std::string::npos && others.size() > 1 &&
               StandardParser::ParseInt(others[1], otherStars) && otherStars < stars;
    });
}

std::vector<LootDisplayData> LevelLootDisplayData::GetItemsFromCategory(LootReward::Category category) const
{
    std::vector<const Entry*> entries;
    for (const Entry& entry : _entries)
        if (entry.category == category) entries.push_back(&entry);
    if (!_isRealLoot) StableSort(entries, [](const Entry* a, const Entry* b) { return a->priority > b->priority; });
    std::vector<LootDisplayData> items;
    for (const Entry* entry : entries) items.push_back(entry->item);
    return items;
}

std::vector<LootDisplayData> LevelLootDisplayData::GetAllCollapsedAndSorted(bool hideAccountXp) const
{
    std::vector<const Entry*> entries;
    for (const Entry& entry : _entries)
        if (!hideAccountXp || entry.item.GetLootId() != experience) entries.push_back(&entry);
    StableSort(entries, [](const Entry* a, const Entry* b) { return a->priority > b->priority; });

    std::vector<std::pair<LootReward::Category, LootDisplayData>> taken;
    for (const Entry* entry : entries)
    {
        const auto same = std::ranges::find_if(taken, [&](const auto& other) {
            return other.first == entry->category && other.second.GetDisplayId() == entry->item.GetDisplayId();
        });
        if (same == taken.end())
            taken.emplace_back(entry->category, entry->item);
        else
            same->second.SetAmount(same->second.GetTotalAmount() + entry->GetDisplayAmount());
    }
    std::vector<LootDisplayData> items;
    for (auto& [category, item] : taken) items.push_back(std::move(item));
    return items;
}

// Adds an entry of a loot table, and those of the tables that it leads to. Visits each table once, so that cycles end.
static void AddRow(LevelLootDisplayData& display, LootReward::Category category, const data::LootTableDataT& row,
                   float odds, std::set<std::string>& visited)
{
    const std::string& next = row.LootTableKey;
    if (!next.empty() && !visited.insert(next).second) return;
    for (LootReward& reward : LootTable::GetNonLootTableRewards(row))
    {
        reward.LootCategory = category;
        display.AddReward(reward, true, odds);
    }
    const auto* rows = next.empty() ? nullptr : LootTable::GetRows(next);
    if (!rows) return;
    for (const auto& chance : LootTable::ComputeOddsForEachLootTableItem(*rows))
        AddRow(display, category, *chance.row, odds * chance.odds, visited);
}

// Adds all rewards that may come out of the table, or out of the tables that it leads to. If such a table has preview
// rewards, adds only these.
static void AddLootTable(LevelLootDisplayData& display, LootReward::Category category, const LootReward& table)
{
    const auto* rows = LootTable::GetRows(table.Id);
    if (!rows) return;
    for (const auto& chance : LootTable::ComputeOddsForEachLootTableItem(*rows))
    {
        if (chance.odds <= 0) continue;
        const auto previews = LootTable::GetPreviewRewards(chance.row->LootTableKey);
        for (const std::string& item : previews)
            display.AddReward({LootType::Equipment, category, item, 1}, false, chance.odds);
        std::set<std::string> visited{table.Id};
        if (previews.empty()) AddRow(display, category, *chance.row, chance.odds, visited);
    }
}

static void AddLootString(LevelLootDisplayData& display, LootReward::Category category, const std::vector<Text>& texts)
{
    for (LootReward& reward : Parsing::ParseLootRewardsList(texts))
    {
        reward.LootCategory = category;
        if (reward.Type == LootType::LootTable)
            AddLootTable(display, category, reward);
        else
            display.AddReward(reward, false, 1);
    }
}

Task<LevelLoot::Display> LevelLoot::GetLevelPotentialRewardsDisplayData(const data::LevelDataT* level)
{
    int stars = 0;
    const auto runs = The<WorldService>().GetLevelRunInfo({level->Id.Str()});
    const bool isLate = co_await WhenAny(runs, Delay(3)) == 1;
    if (isLate)
        Logger::Info("GetLevelPotentialRewardsDisplayData: Run Info Fetch Timeout", Owner::Default);
    else if (runs.IsDone() && !runs.Get().empty())
        stars = runs.Get()[0].GetStars();
    else
        Logger::Warning("GetLevelPotentialRewardsDisplayData: no run info found for level", Owner::Default);

    auto display = std::make_shared<LevelLootDisplayData>(false, stars);
    AddLootString(*display, FirstClear, level->FirstClearRewards);
    AddLootString(*display, ThreeStar, level->ThreeStarRewards);
    AddLootString(*display, Limited, level->LimitedRewards);
    AddLootString(*display, Regular, level->RegularRewards);
    AddLootString(*display, Extra, level->ExtraRewards);
    const auto& timespans = level->TimespanLimitedRewardsTimespanIds;
    for (std::size_t i = 0; i < std::min(timespans.size(), level->TimespanLimitedRewards.size()); i++)
        if (TimeSpanHelper::IsTimespanActive(timespans[i].Str()))
            AddLootString(*display, TimespanLimited, {level->TimespanLimitedRewards[i]});
    co_return display;
}

LevelLoot::Display LevelLoot::GetLevelServerRewardsDisplayData(const LootRewards& realLoot)
{
    auto display = std::make_shared<LevelLootDisplayData>(true, 0);
    for (const LootReward& reward : realLoot) display->AddReward(reward, false, 1);
    return display;
}

LootRewards LevelLoot::GetAllRewardsFromLevel(const data::LevelDataT& level)
{
    LootRewards all;
    for (const auto* texts : {&level.FirstClearRewards, &level.ThreeStarRewards, &level.RegularRewards,
                              &level.ExtraRewards, &level.LimitedRewards, &level.TimespanLimitedRewards})
        for (const LootReward& reward : Parsing::ParseLootRewardsList(*texts))
        {
            const auto* rows = reward.Type == LootType::LootTable ? LootTable::GetRows(reward.Id) : nullptr;
            if (reward.Type != LootType::LootTable) all.push_back(reward);
            if (!rows) continue;
            for (const auto& row : *rows)
                if (row.Weighting > 0)
                    std::ranges::copy(LootTable::GetNonLootTableRewards(row), std::back_inserter(all));
        }
    return all;
}
