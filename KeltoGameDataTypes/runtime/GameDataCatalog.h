#pragma once
// Lists the files of game data that belong together, with the MD5 of each.
#include "KeltoGameDataTypes/Families.h"
#include "ZorvikCore/Reflect.h"

struct GameDataCatalogEntry
{
    RECORD(GameDataCatalogEntry)

    std::string Name; // "HeroData.bin"
    std::string Hash; // as Md5() returns it
};

struct GameDataCatalog
{
    RECORD(GameDataCatalog)

    std::vector<GameDataCatalogEntry> Entries;

    // Returns the first entry with the family's name, ignoring case. If there is none, logs that and returns null.
    const GameDataCatalogEntry* GetCatalogEntry(const data::Family& family) const;
};
