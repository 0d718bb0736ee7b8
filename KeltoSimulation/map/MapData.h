#pragma once
// The geometry of a map: where its tiles are in the world, and the paths that enemies take.
//
//     if (const auto map = MapData::Load("mapdata-map_meadow", gameData)) center = map->ComputeTileWorldPos({5, 5});
//
// Tiles are 1 wide; the center of a map is the origin of the world. Tile x runs along world x, tile y along world z.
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
    // Returns nullopt and logs an error for an unknown map, or one with missing or extra tiles.
    static std::optional<MapData> Load(std::string_view id, const IGameDataProvider& gameData);

    Int2 GetSize() const;
    int GetGameplayStartTileDepth() const;
    const data::TileInfoT* GetTile(Int2 coord) const; // null outside the map
    Vec3 ComputeTileWorldPos(Int2 coord) const;

    // Logs and leaves out a path with the id Default or fewer than two points. Of several with one id, the last counts.
    std::vector<Path> BuildPaths(std::string_view levelId) const;
    bool ReferencesRuneOrGadgetId(std::string_view id) const;

    // Returns the map mirrored left to right, as one of the two players of a match sees it.
    MapData GetMirrored() const;

  private:
    explicit MapData(std::shared_ptr<const data::MapT> row) : _row(std::move(row)) {}

    std::shared_ptr<const data::MapT> _row; // from the game data, or made by GetMirrored
};
} // namespace sim
