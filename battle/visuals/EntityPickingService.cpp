#include "battle/visuals/EntityPickingService.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameState.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/PlacementArea.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/TileObjectViews.h"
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
    ClientUnitDestroyedEvent::RegisterListener<&This::HandleUnitDestroyed>(this);
}

// --- selection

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
    return _selected && !The<IGame>().IsPvp() ? sim::TickModePreferences::SlowMo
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
    if (!_gamespaceClicksEnabled || IsBuilding(The<IGame>().State())) return true;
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

    // The best entity of each kind: the one nearest to the touch or, if several are under it, the one in front.
    struct Best
    {
        ISelectable* entity = nullptr;
        float distance = std::numeric_limits<float>::max();
    };
    const engine::Ray ray = camera->RayThrough(screen);
    const auto across = [&ray](Vec3 way) { return way - ray.direction * Dot(way, ray.direction); };
    const auto offer = [&](Best& best, ISelectable* entity, Vec3 low, Vec3 high) {
        if (!entity || !entity->CanBePicked()) return;
        const Vec3 height = across(high - low);
        const float share = Dot(across(ray.origin - low), height) / std::max(LengthSquared(height), 1e-6f);
        const Vec3 place = Lerp(low, high, std::clamp(share, 0.0f, 1.0f));
        const Vec3 finger = sim::PathMath::ClosestPointOnRayFromPosition(ray.origin, ray.direction, place);
        constexpr float halfWidth = 0.3f;
        const float distance = std::max(0.0f, Distance(place, finger) - halfWidth);
        if (!best.entity || distance < best.distance) best = {entity, distance};
    };
    Best own, enemy, rune;                                      // own: heroes and gadgets
    const Vec3 up = camera->Host()->Rotation() * Vec3{0, 1, 0}; // figures face the camera
    const int layers = GameLayers::TargetableMask() | GameLayers::PlacementMask();
    for (const engine::Hit& hit : engine::Engine::Current()->Part<engine::Picking>().Sweep(ray, 0.2f, 99, layers))
    {
        const engine::SceneObject& object = *hit.collider->Host();
        const Vec3 place = object.Position();
        if (auto* heroView = object.Get<HeroGameplayView>())
        {
            const bool isAllowed = _restrictHeroSelectId.empty() || _restrictHeroSelectId == heroView->GetIdentifier();
            if (heroView->GetTile() && isAllowed) offer(own, heroView, place, heroView->Overhead().GetPosition());
        }
        else if (auto* enemyView = object.Get<EnemyGameplayView>())
            offer(enemy, enemyView, place, enemyView->Overhead().GetPosition());
        else if (auto* gadgetView = object.Get<GadgetView>())
            offer(own, gadgetView, place, place + up);
        else if (const auto* area = object.Get<PlacementArea>(); area && area->GetTile())
        {
            const TileView& tile = *area->GetTile();
            offer(rune, tile.GetMap().GetRuneOnTile(tile.GetCoord()), place, place);
            offer(own, tile.GetMap().GetGadgetOnTile(tile.GetCoord()), place, place);
        }
    }
    return own.entity ? own.entity : enemy.entity ? enemy.entity : rune.entity;
}
} // namespace battle
