#pragma once
// The ground of a battle: the template draws what lies around, and the tiles of the map are put into its middle. Heroes
// stand on "." low and on "^" high; the map's scenery is drawn by the template, too.
//
//     { "type": "MapGround", "map": "map_meadow", "rows": [ … ], "tiles": { … }, "things": { … },
//       "begin": "portal", "beginInAir": "sky-gate", "airWay": "sky-way", "end": "kelto", "rune": "rune-light" }
//
// "begin", "end" and the like stand where the map's ways begin and end, "airWay" all along those of flyers, "rune" on
// its runes: another map needs only other surroundings.
// Signs of "roads" stay where the map has a low tile, for bridges, rails and ice.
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
