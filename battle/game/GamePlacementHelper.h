#pragma once
// Places a hero on the map: the hero is dragged onto a tile, turned, and then summoned.
//
//     Normal -> PlacingHero -> HeroRotationSelection -> HeroSummoning -> Normal
//
// If anything interrupts this, the hero returns to where it was.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Object.h"
#include "ZorvikCore/Vectors.h"
#include <optional>

namespace battle
{
class GameStateMachine;
class HeroGameplayView;
class LevelMapView;

class GamePlacementHelper
{
  public:
    static constexpr int NO_TOUCH = -1;

    GamePlacementHelper(LevelMapView& map, GameStateMachine& state) : _map(map), _state(state) {}

    HeroGameplayView* SelectedPlayerEntity() const { return _hero.Get(); }       // the hero being placed
    std::optional<Int2> SelectedPlacementTile() const { return _placementTile; } // where the hero was dropped

    void SetToPlacementMode(HeroGameplayView& hero, int touchId);
    void FreeDragPlacementHero(Vec3 point);
    bool TryEnterRotationMode(); // call this when the hero is dropped; false if it isn't on a tile
    void OnHeroRotationSelected(data::Facing facing, bool stillSummoning); // NONE: the hero leaves the tile again
    void CancelPlacement();
    void OnHeroSummoned();

  private:
    LevelMapView& _map;
    GameStateMachine& _state;
    Ref<HeroGameplayView> _hero;
    std::optional<Int2> _placementTile;
};
} // namespace battle
