#pragma once
// How often an entry of a loot table comes, compared with the others. Some come more often to higher accounts.
namespace data
{
struct LootTableDataT;
}

int LootWeight(const data::LootTableDataT& entry, int accountLevel);
