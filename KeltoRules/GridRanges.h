#pragma once
// The tiles that an attack or ability reaches around a unit, as offsets for a unit that faces north.
//
//     const GridRange* range = ranges.TryGetRange(action.TargetingGrid, &hero);
//     for (Int2 offset : range->GetCoordinates()) Mark(tile + GridMath::ReorientOffset(offset, facing));
//
// Ranges keep their addresses as long as their library exists.
#include "KeltoRules/SkillSteps.h"
#include "ZorvikCore/Places.h"
#include <map>

class IGameDataProvider;

namespace sim
{
struct HeroSnapshot;
class HeroVarSystem;

struct GridMath
{
    // Rotates an offset for a unit that doesn't face north. Returns zero for a number that isn't in the enum.
    template <class Offset>
    static constexpr Offset ReorientOffset(Offset offset, data::Facing facing)
    {
        switch (facing)
        {
        case data::Facing::NONE:
        case data::Facing::NORTH: return offset;
        case data::Facing::EAST: return {offset.y, -offset.x};
        case data::Facing::SOUTH: return {-offset.x, -offset.y};
        case data::Facing::WEST: return {-offset.y, offset.x};
        }
        return {};
    }

    // Returns the direction along x and z of the world; zero without a facing.
    static constexpr Vec2 GetFacingXZDirection(data::Facing facing)
    {
        return facing == data::Facing::NONE ? Vec2{} : ReorientOffset(Vec2{0, 1}, facing);
    }
};

class GridRange
{
  public:
    explicit GridRange(std::vector<Int2> offsets, std::string id = "created at runtime");

    const std::string& GetGridId() const { return _id; }
    const std::vector<Int2>& GetCoordinates() const { return _coordinates; }
    const PlaceSet<Int2>& GetCoordsSimple() const { return _simpleCoords; } // each offset once

  private:
    std::string _id;
    std::vector<Int2> _coordinates;
    PlaceSet<Int2> _simpleCoords;
};

class GridRangeLibrary
{
  public:
    GridRangeLibrary(const IGameDataProvider& gameData, const HeroVarSystem& variables);

    // Returns null and logs an error for an unknown id.
    const GridRange* GetRange(std::string_view id) const;

    // Returns a range that may depend on the hero's skill rank or ascension, which can be overridden. Even a fixed
    // range needs a hero. If the range isn't known, logs that and returns null.
    const GridRange* TryGetRange(const RangeSelector& range, const HeroSnapshot* hero, int skillRank = -1,
                                 int ascension = -1) const;

  private:
    const HeroVarSystem& _variables;
    std::map<std::string, GridRange, std::less<>> _ranges;
};
} // namespace sim
