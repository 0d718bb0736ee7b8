#pragma once
// Rules over loot tables: lists of weighted entries, some of which roll another table. The server draws; here it is only
// told what may come, and how likely.
#include "services/rewards/LootReward.h"
#include <optional>

namespace data
{
struct LootTableDataT;
}

struct LootTable
{
    using Rows = std::vector<data::LootTableDataT>;

    struct Chance
    {
        const data::LootTableDataT* row;
        float odds;
    };

    static const Rows* GetRows(std::string_view lootTableId);

    // The chances of the entries that can come now. None where no weight is left.
    static std::vector<Chance> ComputeOddsForEachLootTableItem(const Rows& rows);

    static std::vector<std::string> GetPreviewRewards(std::string_view lootTableId); // ids of equipment

    // The heroes, books and currencies of an entry itself.
    static LootRewards GetNonLootTableRewards(const data::LootTableDataT& row);

    // How a table is shown as a reward; keys of texts, and a picture.
    struct DisplayFields
    {
        std::string titleStringId, descriptionStringId, spriteAddress;
    };
    static std::optional<DisplayFields> GetDisplayFieldValues(std::string_view lootTableId);
};
