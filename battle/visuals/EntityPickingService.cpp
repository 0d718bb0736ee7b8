#include "battle/visuals/EntityPickingService.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameController.h"
#include "battle/client/SimViewService.h"
#include "battle/hud/GameEvents.h"
#include "battle/hud/GridPlacementHandler.h"
#include "battle/visuals/EntityViews.h"
#include "battle/visuals/GameplayCameraService.h"
#include "engine/ui/Pointers.h"
#include "engine/world/Camera.h"
#include "engine/world/Picking.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/screens/ScreenDirector.h"

namespace battle
{
EntityPickingService::EntityPickingService()
{
    using This = EntityPickingService;
    InputEvents::OnTouchDown::RegisterListener<&This::HandleTouch>(this);
    TutorialEvents::SetGamespaceClickEventEnable::RegisterListener<&This::SetGamespaceClicksEnabled>(this);
    TutorialEvents::RestrictHeroSelect::RegisterListener<&This::OnRestrictTapHeroSelect>(this);
    ForceEndTutorialsRequest::RegisterListener<&This::OnForceEndTutorials>(this);
    ClientLevelRestartEvent::RegisterListener<&This::OnRestart>(this);
    GameEvents::ClientLevelWillRestart::RegisterListener<&This::OnWillRestart>(this);
    ClientUnitDestroyedEvent::RegisterListener<&This::HandleUnitDestroyed>(this);
}

// --- who is chosen

bool EntityPickingService::TrySelect(ISelectable* entity)
{
    if (!entity || !entity->CanBeSelected()) return false;
    if (std::exchange(_selected, entity).Get() == entity)
        OnEntityReSelect::Fire(*entity);
    else
        OnEntitySelectionChange::Fire(entity);
    return true;
}

void EntityPickingService::TryDeselect(ISelectable* entity)
{
    if (entity == _selected.Get()) Deselect();
}

void EntityPickingService::Deselect()
{
    OnEntitySelectionChange::Fire(nullptr);
    _selected = nullptr;
    _deselectedAt = MainLoop::GameTime();
}

void EntityPickingService::HandleUnitDestroyed(const frames::UnitDestroyedEventDataT& death)
{
    const auto* unit = dynamic_cast<UnitGameplayView*>(_selected.Get());
    if (unit && unit->EntityHandle() == death.DestroyedEntityHandle) DeselectAny();
}

sim::TickModePreferences EntityPickingService::GetPreferredTickMode() const
{
    return _selected && !The<GameController>().IsPvp() ? sim::TickModePreferences::SlowMo
                                                       : sim::TickModePreferences::NoPreference;
}

// --- tutorials

void EntityPickingService::OnRestrictTapHeroSelect(const std::string& heroId)
{
    _restrictHeroSelectId = heroId;
}

void EntityPickingService::OnForceEndTutorials(ForceEndTutorialStyles styles)
{
    if (static_cast<int>(styles) & static_cast<int>(ForceEndTutorialStyles::Combat)) _gamespaceClicksEnabled = true;
}

void EntityPickingService::OnWillRestart()
{
    _restrictHeroSelectId.clear(); // the restart has ended the tutorial that set it
    _gamespaceClicksEnabled = true;
}

// --- taps

void EntityPickingService::HandleTouch(int, Vec2 screen)
{
    if (The<GameplayCameraService>().InActionCamState()) return;
    if (The<SimViewService>().GetGameSimView().GetSimState() == sim::SimControllerState::GameOver) return;
    if (IsPickingBlocked(screen)) return;
    if (ISelectable* entity = EvaluateTap(screen))
        TrySelect(entity);
    else
        DeselectAny();
}

bool EntityPickingService::IsPickingBlocked(Vec2 screen) const
{
    if (!_gamespaceClicksEnabled || GameStateMachine::IsBuilding(The<GameController>().State())) return true;
    if (MainLoop::GameTime() - _deselectedAt < 0.01) return true;
    std::vector<engine::SceneObject*> hits;
    engine::Pointers::HitTest(screen, hits);
    return std::ranges::any_of(hits, [](const engine::SceneObject* hit) { return hit->Tag() == "BlocksRaycasts"; });
}

ISelectable* EntityPickingService::EvaluateTap(Vec2 screen) const
{
    const auto& director = The<ScreenDirector>();
    const engine::Camera* camera = The<GameplayCameraService>().LevelMainCamera();
    if (!camera || director.GetCurrentDialog() || director.IsDialogAnimatingOut()) return nullptr;

    // Of each kind the one that is nearest to the finger.
    struct Best
    {
        ISelectable* entity = nullptr;
        float distance = std::numeric_limits<float>::max();
    };
    const engine::Ray ray = camera->RayThrough(screen);
    const auto offer = [&ray](Best& best, ISelectable* entity, Vec3 place) {
        if (!entity || !entity->CanBePicked()) return;
        const float distance =
            Distance(place, sim::PathMath::ClosestPointOnRayFromPosition(ray.origin, ray.direction, place));
        if (!best.entity || distance < best.distance) best = {entity, distance};
    };
    // By the chest and the forehead: whoever stands before it hides its feet.
    const auto offerUnit = [&offer](Best& best, UnitGameplayView& unit) {
        for (const float share : {0.4f, 0.85f})
            offer(best, &unit, Lerp(unit.GetPosition(), unit.Overhead().GetPosition(), share));
    };
    Best hero, enemy, rune, gadget;
    const Vec3 lift = camera->Host()->Rotation() * Vec3{0, 0.8f, 0}; // figures face the camera
    const int layers = GameLayers::TargetableMask() | GameLayers::PlacementMask();
    for (const engine::Hit& hit : engine::Engine::Current()->Part<engine::Picking>().Sweep(ray, 0.2f, 99, layers))
    {
        const engine::SceneObject& object = *hit.collider->Host();
        if (auto* heroView = object.Get<HeroGameplayView>())
        {
            const bool isAllowed = _restrictHeroSelectId.empty() || _restrictHeroSelectId == heroView->GetIdentifier();
            if (heroView->GetTile() && isAllowed) offerUnit(hero, *heroView);
        }
        else if (auto* enemyView = object.Get<EnemyGameplayView>())
            offerUnit(enemy, *enemyView);
        else if (auto* gadgetView = object.Get<GadgetView>()) // it stands high over its tile
            offer(gadget, gadgetView, gadgetView->GetPosition() + lift);
        else if (const auto* area = object.Get<PlacementArea>(); area && area->GetTile())
        {
            const TileView& tile = *area->GetTile();
            offer(rune, tile.GetMap().GetRuneOnTile(tile.GetCoord()), tile.GetWorldPosition());
            offer(gadget, tile.GetMap().GetGadgetOnTile(tile.GetCoord()), tile.GetWorldPosition());
        }
    }
    if (hero.entity || gadget.entity) return hero.distance <= gadget.distance ? hero.entity : gadget.entity;
    return enemy.entity ? enemy.entity : rune.entity;
}
} // namespace battle
