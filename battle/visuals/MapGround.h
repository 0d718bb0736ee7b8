#pragma once
// The ground of a battle: the template draws what lies around, and the tiles of the map are put into its middle. Heroes
// stand on "." low and on "^" high; the map's scenery is drawn by the template, too.
//
//     { "type": "MapGround", "map": "map_meadow", "rows": [ … ], "tiles": { … } }
#include "engine/world/TileGround.h"

namespace battle
{
class MapGround : public engine::TileGround
{
    REFLECTED(MapGround)
  public:
    void OnEnabled() override;

  private:
    std::string _map;
};
} // namespace battle
