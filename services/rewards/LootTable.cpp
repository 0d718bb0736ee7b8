#include "services/rewards/LootTable.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/LootWeight.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/Words.h"
#include "services/account/AccountService.h"
#include "services/rewards/LevelLoot.h"
#include "services/rewards/Parsing.h"
#include <algorithm>
#include <set>

using data::LootTableDataT;

const LootTable::Rows* LootTable::GetRows(std::string_view lootTableId)
{
    return Row<SO_LootTableData>(lootTableId);
}

std::vector<LootTable::Chance> LootTable::ComputeOddsForEachLootTableItem(const Rows& rows)
{
    const auto& checker = The<ConditionsChecker>();
    const int accountLevel = The<AccountService>().GetLevel();
    std::vector<Chance> chances;
    float total = 0;
    for (const LootTableDataT& row : rows)
    {
        if (!checker.HasMetAllConditions(row.Conditionals, true)) continue;
        if (!chances.empty() && row.Priority > chances[0].row->Priority) continue;
        if (!chances.empty() && row.Priority < chances[0].row->Priority)
        {
            chances.clear();
            total = 0;
        }
        chances.push_back({&row, static_cast<float>(LootWeight(row, accountLevel))});
        total += chances.back().odds;
    }
    if (total == 0) return {};
    for (Chance& chance : chances) chance.odds /= total;
    return chances;
}

std::vector<std::string> LootTable::GetPreviewRewards(std::string_view lootTableId)
{
    const auto* info = Row<SO_LootTablesInfoData>(lootTableId);
    return info ? std::vector<std::string>(info->PreviewedItems.begin(), info->PreviewedItems.end())
                : std::vector<std::string>();
}

LootRewards LootTable::GetNonLootTableRewards(const LootTableDataT& row)
{
    using enum LootReward::LootType;
    LootRewards rewards;
    for (const auto& [type, text] : {std::pair(Hero, &row.HeroKey), {Tome, &row.TomeKey}, {Currency, &row.CurrencyKey}})
    {
        std::map<std::string, int> amounts;
        if (!text->Str().empty()) Parsing::ParseLootString(*text, amounts);
        for (const auto& [id, amount] : amounts) rewards.emplace_back(type, id, amount);
    }
    return rewards;
}

// Each table once in a chain, which also ends circles.
static void AddRow(LevelLootDisplayData& display, LootReward::Category category, const LootTableDataT& row, float odds,
                   std::set<std::string>& visited)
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

void LootTable::AddToDisplay(LevelLootDisplayData& display, LootReward::Category category, const LootReward& table)
{
    const Rows* rows = GetRows(table.Id);
    if (!rows) return;
    for (const Chance& chance : ComputeOddsForEachLootTableItem(*rows))
    {
        if (chance.odds <= 0) continue;
        const auto previews = GetPreviewRewards(chance.row->LootTableKey);
        for (const std::string& item : previews)
            display.AddReward({LootReward::LootType::Equipment, category, item, 1}, false, chance.odds);
        std::set<std::string> visited{table.Id};
        if (previews.empty()) AddRow(display, category, *chance.row, chance.odds, visited);
    }
}

std::optional<LootTable::DisplayFields> LootTable::GetDisplayFieldValues(std::string_view lootTableId)
{
    const Rows* rows = GetRows(lootTableId);
    if (!rows || rows->empty()) return {};
    const LootTableDataT& first = rows->front();
    DisplayFields fields{first.Title, first.Description, first.Image};
    const auto chances = ComputeOddsForEachLootTableItem(*rows);
    const auto* book = chances.size() == 1 ? Row<SO_TomeData>(chances[0].row->TomeKey) : nullptr;
    const auto fill = [](std::string& field, const std::string& other) {
        if (Trim(field).empty()) field = other;
    };
    if (book)
    {
        fill(fields.titleStringId, book->TitleId);
        fill(fields.descriptionStringId, book->DescriptionId);
        fill(fields.spriteAddress, book->Image);
    }
    fill(fields.spriteAddress, Constants().GetLootTableDefaultImageId());
    return fields;
}
