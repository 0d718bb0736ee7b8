#include "battle/visuals/LevelMapView.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/LevelRules.h"
#include "ZorvikCore/Format.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/SimViewService.h"
#include <stdexcept>

namespace battle
{
using data::TilePlacementTypes;

TilePlacementTypes TileView::GetPlacementType() const
{
    return _data.PlacementType;
}

bool TileView::PlacementTypeMatches(data::EntityPlacementFlags flags) const
{
    return sim::IsForPlacement(GetPlacementType(), flags);
}

bool TileView::PlayerRestrictionMatches(data::PvpPlayerRestrictionTypes player) const
{
    const auto restriction = _data.PvpRestrictionType;
    return restriction == data::PvpPlayerRestrictionTypes::NONE || restriction == player;
}

LevelMapView::LevelMapView(sim::MapData map, std::string_view levelId)
    : _map(std::move(map)), _size(_map.GetSize()), _paths(_map.BuildPaths(levelId))
{
    int left = _size.x, right = -1;
    for (int x = 0; x < _size.x; x++)
        for (int y = 0; y < _size.y; y++)
        {
            const TileView& tile =
                _tiles.emplace_back(*this, Int2{x, y}, *_map.GetTile({x, y}), _map.ComputeTileWorldPos({x, y}));
            const TilePlacementTypes type = tile.GetPlacementType();
            if (type != TilePlacementTypes::LOW && type != TilePlacementTypes::HIGH) continue;
            left = std::min(left, x);
            right = std::max(right, x);
        }
    _placableBoundsX = {_map.ComputeTileWorldPos({left, 0}).x, _map.ComputeTileWorldPos({right, 0}).x};
    for (const TileView& tile : _tiles) AddObject(tile);
    for (const sim::Path& path : _paths) AddPath(path);
}

void LevelMapView::AddObject(const TileView& tile)
{
    auto& factory = The<GameplayEntityViewFactory>();
    const data::TileInfoT& data = *_map.GetTile(tile.GetCoord());
    if (const auto* rune = data.RuneId.Str().empty() ? nullptr : Row<SO_RunesData>(data.RuneId))
        if (RuneView* view = factory.CreateRuneView(*rune))
        {
            view->GetSceneObject()->SetName(Format("({0}, {1})", tile.GetCoord().x, tile.GetCoord().y));
            view->InitNewRune(tile, *rune);
            _runes.Add(tile.GetCoord(), view);
        }
    if (const auto* gadget = data.GadgetId.Str().empty() ? nullptr : Row<SO_GadgetsData>(data.GadgetId))
        if (GadgetView* view = factory.CreateGadgetView(*gadget))
        {
            view->InitNewGadget(tile, *gadget);
            _gadgets.Add(tile.GetCoord(), view);
        }
}

void LevelMapView::AddPath(const sim::Path& path)
{
    (sim::Path::IsFlying(path.Id) ? _airPaths : _groundPaths).push_back(&path);
    const auto addOnce = [](std::vector<Int2>& tiles, const data::IntVec2& point) {
        const Int2 tile{point.X(), point.Y()};
        if (std::ranges::find(tiles, tile) == tiles.end()) tiles.push_back(tile);
    };
    addOnce(_spawnPositions, path.Data->Points.front());
    addOnce(_goals, path.Data->Points.back());
}

const TileView* LevelMapView::GetTile(Int2 coord) const
{
    if (coord.x < 0 || coord.y < 0 || coord.x >= _size.x || coord.y >= _size.y) return nullptr;
    return &_tiles[static_cast<std::size_t>(coord.x * _size.y + coord.y)];
}

const TileView* LevelMapView::GetNeighboringTile(Int2 coord, Int2 delta) const
{
    if (!GetTile(coord)) throw std::invalid_argument("That tile doesn't exit on this map");
    return GetTile({coord.x + delta.x, coord.y + delta.y});
}

float LevelMapView::GetForegroundDepth() const
{
    return static_cast<float>(_map.GetGameplayStartTileDepth()) - 0.5f * static_cast<float>(_size.y) - 0.25f;
}

const sim::Path* LevelMapView::TryGetPathById(data::PathEnum id) const
{
    const auto found = std::ranges::find(_paths, id, &sim::Path::Id);
    return found == _paths.end() ? nullptr : &*found;
}

std::vector<GadgetView*> LevelMapView::GetGadgets() const
{
    std::vector<GadgetView*> gadgets;
    for (const auto& [tile, gadget] : _gadgets)
        if (gadget) gadgets.push_back(gadget.Get());
    return gadgets;
}

GadgetView* LevelMapView::GetGadgetOnTile(Int2 coord) const
{
    const auto* gadget = _gadgets.Find(coord);
    return gadget ? gadget->Get() : nullptr;
}

RuneView* LevelMapView::GetRuneOnTile(Int2 coord) const
{
    const auto* rune = _runes.Find(coord);
    return rune ? rune->Get() : nullptr;
}

bool LevelMapView::ContainsEntityView(Int2 coord, const HeroGameplayView& hero) const
{
    const auto* there = _heroes.Find(coord);
    return there && *there == &hero;
}

const TileView* LevelMapView::GetEntityOwnerTile(const HeroGameplayView& hero) const
{
    for (const auto& [coord, there] : _heroes)
        if (there == &hero) return GetTile(coord);
    return nullptr;
}

bool LevelMapView::CanPlaceHeroType(Int2 coord, data::EntityPlacementFlags type) const
{
    const TileView* tile = GetTile(coord);
    return tile && !IsHeroPresent(coord) && tile->PlacementTypeMatches(type);
}

bool LevelMapView::CanPlaceHero(Int2 coord, const HeroGameplayView& hero) const
{
    if (!CanPlaceHeroType(coord, hero.State().PlacementType)) return false;
    const PlayerView* owner = The<SimViewService>().TryGetPlayerViewFromHandle(hero.State().OwningPlayerHandle);
    return owner && GetTile(coord)->PlayerRestrictionMatches(owner->PvpPlayerRestriction());
}

bool LevelMapView::TryPlaceHero(Int2 coord, HeroGameplayView& hero)
{
    if (!CanPlaceHero(coord, hero)) return false;
    RemoveHeroFromMap(hero);
    _heroes.Add(coord, &hero);
    hero.GetSceneObject()->SetPosition(GetTile(coord)->GetWorldPosition());
    return true;
}

void LevelMapView::RemoveHeroFromMap(const HeroGameplayView& hero)
{
    if (const TileView* tile = GetEntityOwnerTile(hero)) _heroes.Remove(tile->GetCoord());
}

void LevelMapView::Restart()
{
    _heroes.Clear();
}
} // namespace battle
