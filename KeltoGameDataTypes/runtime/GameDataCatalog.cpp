#include "KeltoGameDataTypes/runtime/GameDataCatalog.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"

REFLECT(GameDataCatalogEntry, void, Field(Name), Field(Hash))
REFLECT(GameDataCatalog, void, Field(Entries))

const GameDataCatalogEntry* GameDataCatalog::GetCatalogEntry(const data::Family& family) const
{
    const std::string name = std::string(family.name) + ".bin";
    const std::string lower = ToLower(name);
    for (const auto& entry : Entries)
        if (entry.Name.size() == name.size() && ToLower(entry.Name) == lower) return &entry;
    Logger::Error("Failed to find game data catalog entry", Owner::Default, {{"name", name}});
    return nullptr;
}
