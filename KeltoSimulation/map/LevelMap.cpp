#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/LevelRules.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/PurchaseFailure.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Format.h"
#include <algorithm>

namespace sim
{
Tile::Tile(ISimContext& context, const LevelMap& map, const MapData& data, Int2 coord)
    : _context(context), _map(map), _data(*data.GetTile(coord)), _coord(coord),
      _position(data.ComputeTileWorldPos(coord))
{
    if (_data.IsObstruction)
        _wall = context.GetPhysicsSystem().RegisterAABBCollider(
            {_position.x, _position.z}, {1, 1}, KeltoPhysicsLayers::LevelGeometry, KeltoPhysicsLayers::None);
}

Tile::~Tile()
{
    if (_wall) _context.GetPhysicsSystem().DisposeCollider(_wall);
}

static bool IsForPlayer(data::PvpPlayerRestrictionTypes restriction, const Player* player)
{
    using enum data::PvpPlayerRestrictionTypes;
    if (restriction == NONE) return true;
    const int index = player ? player->GetPlayerIndex() : -1;
    if (index != 0 && index != 1) Logger::Error("Currently simulation does not support beyond 2 players", Owner::Tag10);
    return (index == 0 && restriction == PLAYER_1) || (index == 1 && restriction == PLAYER_2);
}

bool Tile::PlacementTypeMatches(const IUnit& hero) const
{
    return IsForPlacement(_data.PlacementType, hero.GetHero().HeroData->Placement);
}

bool Tile::CanPlaceHero(const IUnit& hero) const
{
    const HeroIdentity& who = hero.GetHero();
    const char* reason = nullptr;
    if (_hero)
        reason = "occupied";
    else if (!PlacementTypeMatches(hero))
        reason = "placement type mismatch";
    else if (!IsForPlayer(_data.PvpRestrictionType, who.OwningPlayer))
        reason = "pvp restriction mismatch";
    if (!reason) return true;
    ReportPurchaseFailure(_context, "CanPlaceHero Tile",
                          {{"reason", reason},
                           {"hero", hero.GetDataId()},
                           {"map", _map.GetLvlId()},
                           {"tile", Format("{0},{1}", _coord.x, _coord.y)}});
    return false;
}

bool Tile::TryPlaceHero(IUnit& hero)
{
    if (!CanPlaceHero(hero)) return false;
    if (Tile* previous = hero.GetTile()) previous->RemoveHero();
    _hero = &hero;
    hero.SetOnTile(this);
    return true;
}

void Tile::RemoveHero()
{
    if (IUnit* hero = std::exchange(_hero, nullptr)) hero->SetOnTile(nullptr);
}

LevelMap::LevelMap(ISimContext& context, std::string levelId, const MapData& data)
    : _levelId(std::move(levelId)), _size(data.GetSize()), _paths(data.BuildPaths(_levelId))
{
    for (int x = 0; x < _size.x; x++)
        for (int y = 0; y < _size.y; y++) _tiles.emplace_back(context, *this, data, Int2{x, y});
    UnitDestroyedEvent::RegisterListener<&LevelMap::HandleUnitDestroyed>(context.GetEventHub(), this);
    LevelRestartedEvent::RegisterListener<&LevelMap::HandleRestart>(context.GetEventHub(), this);
}

const Path* LevelMap::TryGetPathById(data::PathEnum id) const
{
    const auto path = std::ranges::find(_paths, id, &Path::Id);
    return path == _paths.end() ? nullptr : &*path;
}

Tile* LevelMap::GetTile(Int2 coord)
{
    if (coord.x < 0 || coord.y < 0 || coord.x >= _size.x || coord.y >= _size.y) return nullptr;
    return &_tiles[static_cast<std::size_t>(coord.x * _size.y + coord.y)];
}

void LevelMap::HandleUnitDestroyed(EntityHandle unit, DestroyType, SkillContextHandle)
{
    for (Tile& tile : _tiles)
        if (tile.GetOccupyingHero() && tile.GetOccupyingHero()->GetEntityHandle() == unit) return tile.RemoveHero();
}

void LevelMap::HandleRestart()
{
    for (Tile& tile : _tiles) tile.RemoveHero();
}
} // namespace sim
