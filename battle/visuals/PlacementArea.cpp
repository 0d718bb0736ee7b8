#include "battle/visuals/PlacementArea.h"
#include "battle/visuals/LevelMapView.h"

namespace battle
{
REFLECT(PlacementArea, engine::Component, Field(_mark))

void PlacementArea::Init(const LevelMapView& map, const TileView& tile)
{
    _map = &map;
    _tile = &tile;
    SetLit(false);
}

Int2 PlacementArea::GetCoord() const
{
    return _tile ? _tile->GetCoord() : Int2();
}

bool PlacementArea::CanPlaceHero(const HeroGameplayView& hero) const
{
    return _includedInRestriction && _map && _map->CanPlaceHero(GetCoord(), hero);
}

void PlacementArea::SetLit(bool isLit)
{
    _mark->SetActive(isLit);
}
} // namespace battle
