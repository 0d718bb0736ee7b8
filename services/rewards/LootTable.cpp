#include "services/rewards/LootTable.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/LootWeight.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "ZorvikCore/Words.h"
#include "services/account/AccountService.h"
#include "services/rewards/Parsing.h"
#include <algorithm>

using data::LootTableDataT;

const LootTable::Rows* LootTable::GetRows(std::string_view lootTableId)
{
    return Row<SO_LootTableData>(lootTableId);
}

std::vector<LootTable::Chance> LootTable::ComputeOddsForEachLootTableItem(const Rows& rows)
{
    const auto areMet = [](const std::string& conditions) {
        return The<ConditionsChecker>().HasMetAllConditions(conditions, true);
    };
    std::vector<Chance> chances;
    float total = 0;
    for (const auto& [row, weight] : LootWeights(rows, The<AccountService>().GetLevel(), areMet))
    {
        chances.push_back({row, static_cast<float>(weight)});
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
