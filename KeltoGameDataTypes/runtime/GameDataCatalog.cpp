#include "KeltoGameDataTypes/runtime/GameDataCatalog.h"
#include "ZorvikCore/Logger.h"
#include <strings.h>

REFLECT(GameDataCatalogEntry, void, Field(Name), Field(Hash))
REFLECT(GameDataCatalog, void, Field(Entries))

const GameDataCatalogEntry* GameDataCatalog::GetCatalogEntry(const data::Family& family) const
{
    const std::string name = std::string(family.name) + ".bin";
    for (const auto& entry : Entries)
        if (strcasecmp(entry.Name.c_str(), name.c_str()) == 0) return &entry;
    Logger::Error("Failed to find game data catalog entry", Owner::Default, {{"name", name}});
    return nullptr;
}
