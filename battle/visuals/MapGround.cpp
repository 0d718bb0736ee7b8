#include "battle/visuals/MapGround.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/PathMath.h"
#include "KeltoSimulation/map/MapData.h"
#include "ZorvikCore/Places.h"

namespace battle
{
REFLECT(MapGround, engine::TileGround, Field(_map), Field(_roads), Field(_begin), Field(_beginInAir), Field(_airWay),
        Field(_end), Field(_rune))

using data::TilePlacementTypes;

namespace
{
// The tile where a path begins or ends, and the direction that leads out of the map there.
struct WayEnd
{
    WayEnd(const data::MapT& map, const data::IntVec2& end, const data::IntVec2& before)
        : place{end.X() - map.Width / 2, end.Y() - map.Height / 2},
          out{(end.X() > before.X()) - (end.X() < before.X()), (end.Y() > before.Y()) - (end.Y() < before.Y())}
    {
    }

    Vec2 At(float x, float y) const
    {
        return {static_cast<float>(place.x) + static_cast<float>(out.x) * x,
                static_cast<float>(place.y) + static_cast<float>(out.y) * y};
    }

    Int2 place, out;
};
} // namespace

void MapGround::OnEnabled()
{
    const data::MapT* map = Row<SO_Maps>("mapdata-" + _map);
    if (!map) return TileGround::OnEnabled();
    PlaceMap<Int2, engine::Share<engine::Template>> runes;
    for (int y = 0; y < map->Height; y++)
        for (int x = 0; x < map->Width; x++)
        {
            const data::TileInfoT& tile = map->Tiles[static_cast<std::size_t>(x + y * map->Width)];
            const Int2 place{x - map->Width / 2, y - map->Height / 2};
            if (tile.PlacementType == TilePlacementTypes::LOW) SetRoad(place);
            if (char* sign = SignAt(place); sign && tile.PlacementType == TilePlacementTypes::HIGH) *sign = '^';
            if (!tile.RuneId.Str().empty()) runes.Add(place, _rune);
        }

    // The road goes on to the gate or kelto just outside the map.
    PlaceMap<Int2, std::pair<Vec2, engine::Share<engine::Template>>> ends;
    const auto add = [&](const WayEnd& end, float across, float along, const engine::Share<engine::Template>& thing) {
        if (thing && ends.Add(end.place, {end.At(across, along), thing}))
            SetRoad({end.place.x + end.out.x, end.place.y + end.out.y});
    };
    for (const data::MapPathT& path : map->Paths)
    {
        const auto& points = path.Points;
        if (points.size() < 2 || sim::Path::IsFlying(static_cast<data::PathEnum>(path.PathEnumId))) continue;
        add({*map, points.front(), points[1]}, 1.4f, 0.9f, _begin);
        add({*map, points.back(), points[points.size() - 2]}, 1.7f, 1.7f, _end);
    }
    TileGround::OnEnabled();
    if (std::exchange(_isFurnished, true)) return;
    for (const auto& [_, end] : ends) Put(end.second, end.first);
    for (const auto& [place, rune] : runes) Put(rune, {static_cast<float>(place.x), static_cast<float>(place.y)});
    for (const data::MapPathT& path : map->Paths)
        if (path.Points.size() > 1 && sim::Path::IsFlying(static_cast<data::PathEnum>(path.PathEnumId)))
            if (const WayEnd end(*map, path.Points[0], path.Points[1]); !ends.Find(end.place))
            {
                Put(_beginInAir, end.At(0, 0));
                PutAirWay(*map, path);
            }
}

void MapGround::PutAirWay(const data::MapT& map, const data::MapPathT& path)
{
    std::vector<Vec3> points;
    float length = 0;
    for (const data::IntVec2& point : path.Points)
    {
        points.push_back(
            {static_cast<float>(point.X() - map.Width / 2), 0, static_cast<float>(point.Y() - map.Height / 2)});
        if (points.size() > 1) length += Distance(points.back(), points[points.size() - 2]);
    }
    const sim::CatmullRomSpline way(points);
    for (float distance = 0.8f; distance < length; distance += 0.8f)
    {
        const Vec3 place = way.Evaluate(distance);
        Put(_airWay, {place.x, place.z});
    }
}

void MapGround::SetRoad(Int2 place)
{
    if (char* sign = SignAt(place); sign && _roads.find(*sign) == _roads.npos) *sign = '.';
}
} // namespace battle
