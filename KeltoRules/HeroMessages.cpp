#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include <stdexcept>

namespace sim
{
template <class E>
static E Parse(const Text& name, std::string_view complaint)
{
    if (const auto value = FromText<E>(name, Case::Ignored)) return *value;
    Logger::Error(complaint, Owner::Tag10);
    return E();
}

data::LootQuality ParseLootQuality(const Text& name)
{
    return Parse<data::LootQuality>(name, "Failed to parse loot quality in BuildHeroSnapshotFromNetMessage");
}

data::StatTypes ParseStatType(const Text& name, std::string_view complaint)
{
    return Parse<data::StatTypes>(name, complaint);
}

std::optional<HeroUniqueId> ParseHeroUniqueId(const Text& id)
{
    try
    {
        return HeroUniqueId(id);
    }
    catch (const std::invalid_argument&)
    {
        Logger::Exception(std::current_exception(), "Hero refused", Owner::Tag10, {{"heroUniqueId", id}});
        return {};
    }
}
} // namespace sim
