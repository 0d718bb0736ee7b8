#include "battle/visuals/MapGround.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"

namespace battle
{
REFLECT(MapGround, engine::TileGround, Field(_map))

void MapGround::OnEnabled()
{
    if (const data::MapT* map = Row<SO_Maps>("mapdata-" + _map))
        for (int y = 0; y < map->Height; y++)
            for (int x = 0; x < map->Width; x++)
            {
                const auto type = map->Tiles[static_cast<std::size_t>(x + y * map->Width)].PlacementType;
                const Int2 place{x - map->Width / 2, y - map->Height / 2};
                if (type == data::TilePlacementTypes::LOW) SetSign(place, '.');
                if (type == data::TilePlacementTypes::HIGH) SetSign(place, '^');
            }
    TileGround::OnEnabled();
}
} // namespace battle
