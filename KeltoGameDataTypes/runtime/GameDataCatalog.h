#pragma once
// Which files of game data belong together, and the MD5 of each.
#include "KeltoGameDataTypes/Families.h"
#include "ZorvikCore/Reflect.h"

struct GameDataCatalogEntry
{
    RECORD(GameDataCatalogEntry)

    std::string Name; // "HeroData.bin"
    std::string Hash; // as Md5() gives it
};

struct GameDataCatalog
{
    RECORD(GameDataCatalog)

    std::vector<GameDataCatalogEntry> Entries;

    // The first entry with the family's name, in any letter case. A missing one is logged.
    const GameDataCatalogEntry* GetCatalogEntry(const data::Family& family) const;
};
