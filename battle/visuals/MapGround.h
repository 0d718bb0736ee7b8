#pragma once
// The ground of a battle. The template draws the surroundings and the scenery; the map's tiles are put into its middle,
// as "." where heroes stand low, and as "^" where they stand high.
//
//     { "type": "MapGround", "map": "map_meadow", "rows": [ … ], "tiles": { … }, "things": { … },
//       "begin": "portal", "beginInAir": "sky-gate", "airWay": "sky-way", "end": "kelto", "rune": "rune-light" }
//
// The map decides where these templates stand: "begin" and "end" where its paths on the ground begin and end,
// "beginInAir" where other paths begin, "airWay" all along these, and "rune" on its runes. A new map only needs new
// surroundings.
// Where the map has a low tile, characters that are listed in "roads" aren't replaced by ".": they draw bridges, rails
// and ice.
#include "engine/world/TileGround.h"

namespace data
{
struct MapPathT;
struct MapT;
} // namespace data

namespace battle
{
class MapGround : public engine::TileGround
{
    REFLECTED(MapGround)
  public:
    void OnEnabled() override;

  private:
    void SetRoad(Int2 place);
    void PutAirWay(const data::MapT& map, const data::MapPathT& path);

    std::string _map, _roads;
    engine::Share<engine::Template> _begin, _beginInAir, _airWay, _end, _rune;
    bool _isFurnished = false;
};
} // namespace battle
