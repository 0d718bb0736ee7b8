#include "battle/hud/GridPlacementHandler.h"

namespace battle
{
REFLECT(PlacementArea, engine::Component)
REFLECT(GridPlacementHandler, engine::Component)

void PlacementArea::Init(LevelMapView&, const TileView&) {}

const TileView* PlacementArea::GetTile() const
{
    return nullptr;
}

RuneView* PlacementArea::GetRune() const
{
    return nullptr;
}

GadgetView* PlacementArea::GetGadget() const
{
    return nullptr;
}

bool PlacementArea::CanPlaceHero(const HeroGameplayView&) const
{
    return false;
}

bool PlacementArea::PlacementTypeValid(const data::HeroDataT&) const
{
    return false;
}

void GridPlacementHandler::Init(LevelMapView&, GamePlacementHelper&) {}

void GridPlacementHandler::BeginPlacementInteraction(int) {}

void GridPlacementHandler::Disable()
{
    SetEnabled(false);
}

Vec3 GridPlacementHandler::SnapWorldPositionToGrid(Vec3 position) const
{
    return position;
}

PlacementArea* GridPlacementHandler::FindPlacementAreaFromWorldPos(Vec3) const
{
    return nullptr;
}
} // namespace battle
