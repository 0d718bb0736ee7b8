#pragma once
// The battle grid: maps with their tiles and enemy paths, and ranges, which are shapes of tiles around a unit.
//
//     if (const data::MapT* map = maps->GetMap("mapdata-map_meadow")) ...
//
// The members are in "KeltoGameDataTypes/schema/maps_generated.h".
#include "KeltoGameDataTypes/Families.h"

namespace data
{
struct MapT;
struct RangeT;
} // namespace data

class SO_Maps : public data::DataSet<data::MapT>
{
  public:
    using DataSet::DataSet;
    const std::vector<std::string_view>& GetMapIds() const { return GetKeys(); }
    const data::MapT* GetMap(std::string_view id) const { return GetItem(id); }
};

class SO_Ranges : public data::DataSet<data::RangeT>
{
  public:
    using DataSet::DataSet;
    const std::vector<std::string_view>& GetRangeIds() const { return GetKeys(); }
    const data::RangeT* GetRange(std::string_view id) const { return GetItem(id); }
};
