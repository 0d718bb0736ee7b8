#pragma once
// The lie of the land: where the tiles of a map are in the world, and along which lines enemies come.
//
//     if (const auto map = MapData::Load("mapdata-map_meadow", gameData)) center = map->ComputeTileWorldPos({5, 5});
//
// Tiles are 1 wide; the middle of a map is the origin of the world. Tile x lies along x of the world, tile y along z.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Vectors.h"
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

class IGameDataProvider;

namespace data
{
struct MapPathT;
struct MapT;
struct TileInfoT;
} // namespace data

namespace sim
{
struct Path
{
    data::PathEnum Id;
    const data::MapPathT* Data;
    std::vector<Vec3> Points; // at least two

    static bool IsFlying(data::PathEnum id) { return static_cast<int>(id) < 0; }
    float ComputeXZLength() const;
    Vec3 GetFinalSegmentDir() const; // of length 1
};

class MapData
{
  public:
    // Nothing, and an error in the log, for an unknown map, or one without a tile for each place.
    static std::optional<MapData> Load(std::string_view id, const IGameDataProvider& gameData);

    Int2 GetSize() const;
    int GetGameplayStartTileDepth() const;
    const data::TileInfoT* GetTile(Int2 coord) const; // nothing outside the map
    Vec3 ComputeTileWorldPos(Int2 coord) const;

    // A path that can't be walked is left out and logged. Of several paths with one id the last counts.
    std::vector<Path> BuildPaths(std::string_view levelId) const;
    bool ReferencesRuneOrGadgetId(std::string_view id) const;

    // The same map from left to right, as one of the two players of a match sees it.
    MapData GetMirrored() const;

  private:
    explicit MapData(std::shared_ptr<const data::MapT> row) : _row(std::move(row)) {}

    std::shared_ptr<const data::MapT> _row; // a row of the game data, or the mirrored map's own
};
} // namespace sim
