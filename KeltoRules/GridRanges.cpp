#include "KeltoRules/GridRanges.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/HeroVariables.h"

namespace sim
{
GridRange::GridRange(std::vector<Int2> offsets, std::string id) : _id(std::move(id)), _coordinates(std::move(offsets))
{
    for (const Int2 offset : _coordinates) _simpleCoords.Add(offset);
}

GridRangeLibrary::GridRangeLibrary(const IGameDataProvider& gameData, const HeroVarSystem& variables)
    : _variables(variables)
{
    const auto* ranges = gameData.GetResource<SO_Ranges>();
    if (!ranges) return;
    for (const auto id : ranges->GetRangeIds())
    {
        const data::RangeT& row = *ranges->GetRange(id);
        std::vector<Int2> offsets;
        for (const data::IntVec2& offset : row.DeltaCoords) offsets.push_back({offset.X(), offset.Y()});
        _ranges.emplace(row.Id, GridRange(std::move(offsets), row.Id));
    }
}

const GridRange* GridRangeLibrary::GetRange(std::string_view id) const
{
    const auto range = _ranges.find(id);
    if (range != _ranges.end()) return &range->second;
    Logger::Error("Range Not Preloaded", Owner::Tag10, {{"rangeId", std::string(id)}});
    return nullptr;
}

const GridRange* GridRangeLibrary::TryGetRange(const RangeSelector& range, const HeroSnapshot* hero, int skillRank,
                                               int ascension) const
{
    if (!hero)
    {
        Logger::Warning("Null Hero Instance, cannot get Range", Owner::Tag10);
        return nullptr;
    }
    if (range.Mode != data::RangeSources::HeroProgressionVariable) return GetRange(range.SelectedRangeId);
    if (const auto id = _variables.TryGetStringVar(range.SelectedRangeId, *hero, skillRank, ascension))
        return GetRange(*id);
    Logger::Warning("Failed to resolve range for hero", Owner::Tag10,
                    {{"heroId", hero->Id}, {"var", range.SelectedRangeId}});
    return nullptr;
}
} // namespace sim
