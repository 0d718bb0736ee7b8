#pragma once
// Returns what a loot table may yield now: of the entries whose conditions hold, those with the lowest priority.
#include <functional>
#include <string>
#include <vector>

namespace data
{
struct LootTableDataT;
}

struct LootWeight
{
    const data::LootTableDataT* entry;
    int weight; // relative to the others; some entries weigh more for higher account levels
};

std::vector<LootWeight> LootWeights(const std::vector<data::LootTableDataT>& table, int accountLevel,
                                    const std::function<bool(const std::string& conditions)>& areMet);
