#pragma once
// The map of the battle: its tiles, the enemies' paths, and which heroes and objects stand on which tile.
//
//     LevelMapView& map = *view->GetMapView();
//     if (const TileView* tile = map.GetTile({3, 4})) marker->SetPosition(tile->GetWorldPosition());
//     if (!map.TryPlaceHero({3, 4}, hero)) ...                         // it moves the hero's view there
//
// Tiles and paths stay where they are for the whole battle. Columns go from left to right, rows from the front to the
// back. If the player sees the match mirrored, so is this map: its callers needn't know.
#include "KeltoSimulation/map/MapData.h"
#include "ZorvikCore/Object.h"
#include "ZorvikCore/Places.h"
#include <deque>

namespace battle
{
class GadgetView;
class HeroGameplayView;
class LevelMapView;
class RuneView;

class TileView
{
  public:
    TileView(const LevelMapView& map, Int2 coord, const data::TileInfoT& data, Vec3 position)
        : _map(map), _coord(coord), _data(data), _position(position)
    {
    }

    Int2 GetCoord() const { return _coord; }
    Vec3 GetWorldPosition() const { return _position; } // the middle of the tile
    const LevelMapView& GetMap() const { return _map; }
    data::TilePlacementTypes GetPlacementType() const;
    bool PlacementTypeMatches(data::EntityPlacementFlags flags) const;
    bool PlayerRestrictionMatches(data::PvpPlayerRestrictionTypes player) const;

  private:
    const LevelMapView& _map;
    Int2 _coord;
    const data::TileInfoT& _data;
    Vec3 _position;
};

class LevelMapView
{
  public:
    // Also makes the views of the map's runes and gadgets, with the GameplayEntityViewFactory.
    LevelMapView(sim::MapData map, std::string_view levelId);
    LevelMapView(const LevelMapView&) = delete;

    Vec3 GetMapCenter() const { return {}; }
    Int2 GetMapSize() const { return _size; }
    const TileView* GetTile(Int2 coord) const; // null outside the map
    const TileView* GetNeighboringTile(Int2 coord, Int2 delta) const;
    const std::deque<TileView>& GetTiles() const { return _tiles; }  // column by column
    Vec2 GetPlacableXBoundaries() const { return _placableBoundsX; } // the middles of the outermost columns for heroes
    float GetForegroundDepth() const;                                // z of the front edge of the playing field

    const std::vector<Int2>& GetAllSpawnPositions() const { return _spawnPositions; }
    const std::vector<Int2>& GetAllEnemyGoalTilePos() const { return _goals; }
    const std::vector<const sim::Path*>& GetGroundPaths() const { return _groundPaths; }
    const std::vector<const sim::Path*>& GetAirPaths() const { return _airPaths; }
    const sim::Path* TryGetPathById(data::PathEnum id) const;

    std::vector<GadgetView*> GetGadgets() const;
    GadgetView* GetGadgetOnTile(Int2 coord) const;
    RuneView* GetRuneOnTile(Int2 coord) const;

    // --- heroes on the map
    bool IsHeroPresent(Int2 coord) const { return _heroes.Find(coord); }
    bool ContainsEntityView(Int2 coord, const HeroGameplayView& hero) const;
    const TileView* GetEntityOwnerTile(const HeroGameplayView& hero) const;
    bool CanPlaceHeroType(Int2 coord, data::EntityPlacementFlags type) const;
    bool CanPlaceHero(Int2 coord, const HeroGameplayView& hero) const;
    bool TryPlaceHero(Int2 coord, HeroGameplayView& hero); // the hero leaves its earlier tile
    void RemoveHeroFromMap(const HeroGameplayView& hero);

    void Restart(); // removes all heroes

  private:
    void AddObject(const TileView& tile);
    void AddPath(const sim::Path& path);

    const sim::MapData _map;
    const Int2 _size;
    std::deque<TileView> _tiles;
    const std::vector<sim::Path> _paths;
    std::vector<const sim::Path*> _groundPaths, _airPaths;
    std::vector<Int2> _spawnPositions, _goals;
    PlaceMap<Int2, Ref<GadgetView>> _gadgets;
    PlaceMap<Int2, Ref<RuneView>> _runes;
    PlaceMap<Int2, const HeroGameplayView*> _heroes; // these views live as long as the battle
    Vec2 _placableBoundsX;
};
} // namespace battle
