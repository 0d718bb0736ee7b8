#include "battle/game/GamePlacementHelper.h"
#include "ZorvikCore/Reflect.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameController.h"
#include "battle/game/GridPlacementHandler.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include <stdexcept>

namespace battle
{
using TutorialEvents::Contingency::HeroPlaceWithoutFace;
using TutorialEvents::Contingency::SuboptimalPlacement;

static void DisableGrid()
{
    The<GridPlacementHandler>().Disable();
}

void GamePlacementHelper::SetToPlacementMode(HeroGameplayView& hero, int touchId)
{
    if (_hero) CancelPlacement();
    const GameState state = _state.GetState();
    if (state != GameState::Normal && state != GameState::ExaminingEntity)
        throw std::logic_error("Trying to enter placement mode when not in Normal mode: state:" + ToText(state));
    const PlayerView* player = The<SimViewService>().GetLocalPlayerView();
    if (player && player->IsDeployCapped()) return;
    if (hero.GetTile()) return; // already summoned, but the simulation hasn't answered yet

    _hero = &hero;
    hero.InitDragView();
    hero.SetSpawnFacing(data::Facing::WEST);
    _state.SetState(GameState::PlacingHero);
    The<EntityPickingService>().DeselectAny();
    if (touchId != NO_TOUCH) The<GridPlacementHandler>().BeginPlacementInteraction(touchId);
    GameEvents::PlacementSelectionChanged::Fire(_hero.Get());
}

void GamePlacementHelper::FreeDragPlacementHero(Vec3 point)
{
    HeroGameplayView* hero = _hero.Get();
    if (!hero) return;
    _map.RemoveHeroFromMap(*hero);
    hero->GetSceneObject()->SetPosition(point);
}

bool GamePlacementHelper::TryEnterRotationMode()
{
    const HeroGameplayView* hero = _hero.Get();
    const TileView* tile = hero ? _map.GetEntityOwnerTile(*hero) : nullptr;
    if (!tile) return false;
    _placementTile = tile->GetCoord();
    SuboptimalPlacement::Fire(hero->State().Progress.Id, *_placementTile, true);
    _state.SetState(GameState::HeroRotationSelection);
    HeroPlaceWithoutFace::Fire(1);
    DisableGrid();
    GameEvents::PlacementSelectionChanged::Fire(nullptr);
    return true;
}

void GamePlacementHelper::OnHeroRotationSelected(data::Facing facing, bool stillSummoning)
{
    if (facing != data::Facing::NONE)
    {
        if (_state.GetState() != GameState::HeroRotationSelection)
            throw std::logic_error("Trying to rotate hero when not in a rotate mode");
        if (HeroGameplayView* hero = _hero.Get()) hero->SetSpawnFacing(facing);
        _state.SetState(GameState::HeroSummoning);
        HeroPlaceWithoutFace::Fire(-1);
        return;
    }
    const Ref<HeroGameplayView> hero = _hero;
    CancelPlacement();
    if (hero && stillSummoning) SetToPlacementMode(*hero.Get(), NO_TOUCH);
}

void GamePlacementHelper::CancelPlacement()
{
    if (!IsBuilding(_state.GetState())) return;
    HeroGameplayView* hero = std::exchange(_hero, nullptr).Get();
    const auto tile = std::exchange(_placementTile, std::nullopt);
    if (hero)
    {
        _map.RemoveHeroFromMap(*hero);
        hero->GetSceneObject()->SetPosition(outOfSight);
        hero->GetSceneObject()->SetActive(false);
    }
    _state.SetState(GameState::Normal);
    DisableGrid();
    GameEvents::PlacementSelectionChanged::Fire(nullptr);
    if (hero && tile) SuboptimalPlacement::Fire(hero->State().Progress.Id, *tile, false);
}

void GamePlacementHelper::OnHeroSummoned()
{
    _hero = nullptr;
    _placementTile = {};
}
} // namespace battle
