#pragma once
// The battlefield: tiles on which heroes stand, and the paths of the enemies.
//
//     Tile* tile = map.GetTile({3, 4});
//     if (tile && tile->TryPlaceHero(hero)) ...
//
// Tiles and paths stay where they are for the whole battle.
#include "KeltoRules/Events.h"
#include "KeltoRules/Positions.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/map/MapData.h"
#include <deque>

namespace sim
{
class Tile : public IHasPosition
{
  public:
    Tile(ISimContext& context, const LevelMap& map, const MapData& data, Int2 coord);
    Tile(const Tile&) = delete;
    ~Tile() override;

    Int2 GetCoord() const { return _coord; }
    Vec3 GetPosition() const override { return _position; }
    const data::TileInfoT& GetData() const { return _data; }

    bool PlacementTypeMatches(const IUnit& hero) const; // compares high and low ground

    // Returns whether the hero may stand here. If not, logs why.
    bool CanPlaceHero(const IUnit& hero) const;

    // Places the hero here if it may stand here, and removes it from its previous tile.
    bool TryPlaceHero(IUnit& hero);
    void RemoveHero();
    IUnit* GetOccupyingHero() const { return _hero; }

    // The handle of the rune or gadget on this tile.
    EntityHandle GetTileObjectHandle() const { return _tileObject; }
    void SetTileObject(EntityHandle object) { _tileObject = object; }

  private:
    ISimContext& _context;
    const LevelMap& _map;
    const data::TileInfoT& _data;
    const Int2 _coord;
    const Vec3 _position;
    Collider2D* _wall = nullptr; // null unless the tile stops walking units
    IUnit* _hero = nullptr;
    EntityHandle _tileObject;
};

class LevelMap : public HubListener
{
  public:
    LevelMap(ISimContext& context, std::string levelId, const MapData& data);

    const std::string& GetLvlId() const { return _levelId; }
    const Path* TryGetPathById(data::PathEnum id) const;
    Tile* GetTile(Int2 coord); // null outside the map

    // Returns all tiles column by column: the order in which runes and gadgets enter play.
    std::deque<Tile>& GetTiles() { return _tiles; }

  private:
    void HandleUnitDestroyed(EntityHandle unit, DestroyType, SkillContextHandle);
    void HandleRestart();

    std::string _levelId;
    Int2 _size;
    std::deque<Tile> _tiles;
    std::vector<Path> _paths;
};
} // namespace sim
