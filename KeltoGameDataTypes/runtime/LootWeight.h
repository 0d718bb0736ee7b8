#pragma once
// What may come out of a loot table now: of the entries whose conditions hold, those with the lowest priority.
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
    int weight; // how often it comes, compared with the others; some come more often to higher accounts
};

std::vector<LootWeight> LootWeights(const std::vector<data::LootTableDataT>& table, int accountLevel,
                                    const std::function<bool(const std::string& conditions)>& areMet);
