#include "KeltoSimulation/map/MapData.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>

namespace sim
{
static constexpr float highTile = 0.25f;
static constexpr float flyingHeight = 0.6f;

float Path::ComputeXZLength() const
{
    float length = 0;
    for (std::size_t i = 1; i < Points.size(); i++)
        length += Distance(Vec2{Points[i - 1].x, Points[i - 1].z}, Vec2{Points[i].x, Points[i].z});
    return length;
}

Vec3 Path::GetFinalSegmentDir() const
{
    const Vec3 direction = PathMath::GetEndDirection(Points);
    return direction == Vec3{} ? Vec3{1, 0, 0} : direction;
}

std::optional<MapData> MapData::Load(std::string_view id, const IGameDataProvider& gameData)
{
    const data::MapT* row = gameData.GetItem<SO_Maps>(id);
    if (!row)
    {
        Logger::Error("missing map data", Owner::Tag10, {{"id", std::string(id)}});
        return {};
    }
    if (row->Width < 1 || row->Height < 1 || row->Tiles.size() != std::size_t(row->Width) * std::size_t(row->Height))
    {
        Logger::Error("Map has not one tile for each place", Owner::Tag10, {{"id", std::string(id)}});
        return {};
    }
    return MapData(std::shared_ptr<const data::MapT>(std::shared_ptr<void>(), row));
}

Int2 MapData::GetSize() const
{
    return {_row->Width, _row->Height};
}

int MapData::GetGameplayStartTileDepth() const
{
    return _row->GameplayStartTileDepth;
}

const data::TileInfoT* MapData::GetTile(Int2 coord) const
{
    const auto [width, height] = GetSize();
    if (coord.x < 0 || coord.y < 0 || coord.x >= width || coord.y >= height) return nullptr;
    return &_row->Tiles[static_cast<std::size_t>(coord.x + coord.y * width)];
}

Vec3 MapData::ComputeTileWorldPos(Int2 coord) const
{
    using data::TilePlacementTypes;
    const data::TileInfoT* tile = GetTile(coord);
    const bool isHigh = tile && (tile->PlacementType == TilePlacementTypes::HIGH ||
                                 tile->PlacementType == TilePlacementTypes::NOPLACEMENTHIGH);
    const auto [width, height] = GetSize();
    return {-0.5f * width + (coord.x + 0.5f), isHigh ? highTile : 0, -0.5f * height + coord.y + 0.5f};
}

std::vector<Path> MapData::BuildPaths(std::string_view levelId) const
{
    std::vector<Path> paths;
    for (const data::MapPathT& row : _row->Paths)
    {
        Path path{static_cast<data::PathEnum>(row.PathEnumId), &row, {}};
        if (path.Id == data::PathEnum::Default)
        {
            Logger::Error("You shouldn't ever be using Default Path id", Owner::Tag10);
            continue;
        }
        if (row.Points.size() < 2)
        {
            Logger::Error("All paths require at least 2 points", Owner::Tag10);
            continue;
        }
        for (const data::IntVec2& point : row.Points)
        {
            const Int2 coord{point.X(), point.Y()};
            if (!GetTile(coord))
                Logger::Error(
                    "Tile does not exist, cannot compute tile world pos", Owner::Tag10,
                    {{"Coordinate", Format("int2({0}, {1})", coord.x, coord.y)}, {"LevelId", std::string(levelId)}});
            Vec3& position = path.Points.emplace_back(GetTile(coord) ? ComputeTileWorldPos(coord) : Vec3{});
            if (Path::IsFlying(path.Id)) position.y = flyingHeight;
        }
        std::erase_if(paths, [&](const Path& earlier) { return earlier.Id == path.Id; });
        paths.push_back(std::move(path));
    }
    return paths;
}

MapData MapData::GetMirrored() const
{
    if (_row->Width % 2 == 0)
        Logger::Error("You can only mirror maps with an odd width. A center column is needed.", Owner::Tag10);
    auto mirrored = std::make_shared<data::MapT>(*_row);
    const auto width = mirrored->Width;
    for (auto row = mirrored->Tiles.begin(); row != mirrored->Tiles.end(); row += width) std::reverse(row, row + width);
    for (data::MapPathT& path : mirrored->Paths)
        for (data::IntVec2& point : path.Points) point = {width - 1 - point.X(), point.Y()};
    return MapData(std::move(mirrored));
}

bool MapData::ReferencesRuneOrGadgetId(std::string_view id) const
{
    return !id.empty() && std::ranges::any_of(_row->Tiles, [id](const data::TileInfoT& tile) {
        return tile.GadgetId == id || tile.RuneId == id;
    });
}
} // namespace sim
