#pragma once
// Rules for loot tables: lists of weighted entries, some of which roll another table. The server draws; the client
// only says what may come out, and how likely it is.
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

    // Returns the odds of the entries that can come out now; empty if there are none.
    static std::vector<Chance> ComputeOddsForEachLootTableItem(const Rows& rows);

    static std::vector<std::string> GetPreviewRewards(std::string_view lootTableId); // ids of equipment

    // Returns the heroes, books and currencies that an entry gives itself, without the table that it may lead to.
    static LootRewards GetNonLootTableRewards(const data::LootTableDataT& row);

    // How a table is shown as a reward: translation keys, and the address of a picture.
    struct DisplayFields
    {
        std::string titleStringId, descriptionStringId, spriteAddress;
    };
    static std::optional<DisplayFields> GetDisplayFieldValues(std::string_view lootTableId);
};
