#include "battle/game/GridPlacementHandler.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/game/CancelDeployUI.h"
#include "battle/game/GamePlacementHelper.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/LevelMapView.h"
#include "engine/assets/Template.h"
#include "engine/world/Camera.h"
#include "engine/world/Picking.h"
#include "services/GameDefs.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>

namespace battle
{
using namespace TutorialEvents;

REFLECT(GridPlacementHandler, engine::Component)

void GridPlacementHandler::OnCreated()
{
    InputEvents::OnTouchActive::RegisterListener<&GridPlacementHandler::OnTouchActive>(this);
    InputEvents::OnTouchUp::RegisterListener<&GridPlacementHandler::OnTouchUp>(this);
    RestrictPlacementRequest::RegisterListener<&GridPlacementHandler::OnRestrictPlacement>(this);
    ClientLevelRestartEvent::RegisterListener<&GridPlacementHandler::OnLevelRestarted>(this);
    GameEvents::PlacementSelectionChanged::RegisterListener<&GridPlacementHandler::OnPlacementSelectionChanged>(this);
}

void GridPlacementHandler::Init(LevelMapView& map, GamePlacementHelper& helper)
{
    _map = &map;
    _helper = &helper;
    MakeAreas().Forget();
}

Task<> GridPlacementHandler::MakeAreas()
{
    const auto cell =
        co_await LoadToGroup<engine::Template>(SO_GameDefs::Current().PLACEMENT_CELL_TEMPLATE, "main_combat");
    if (!cell)
    {
        Logger::Error("heroes can't be placed: there is no template for the tiles", Owner::Default);
        co_return;
    }
    auto* root = Host()->AddChild(Make<engine::SceneObject>("PlacementRoot"));
    for (const TileView& tile : _map->GetTiles())
    {
        engine::SceneObject* object = engine::Copy(*cell->Root(), root);
        object->SetName(Format("{0}, {1}", tile.GetCoord().x, tile.GetCoord().y));
        object->SetPosition(tile.GetWorldPosition() + Vec3{0, 0.01f, 0});
        object->SetLayer(GameLayers::Placement());
        // The collider lies on the ground, even if the tile itself is high.
        if (auto* collider = object->Get<engine::BoxCollider>()) collider->SetCenter({0, -object->Position().y, 0});
        auto* area = object->GetOrAdd<PlacementArea>();
        area->Init(*_map, tile);
        _areas.emplace_back(area);
    }
}

void GridPlacementHandler::BeginPlacementInteraction(int touchId)
{
    _activeTouchId = touchId;
    _lastMatch = nullptr;
    SetEnabled(true);
    CancelDeployUI::SetBlockingEnabled(true);
}

void GridPlacementHandler::Disable()
{
    _activeTouchId = NoTouch;
    SetEnabled(false);
    CancelDeployUI::SetBlockingEnabled(false);
}

void GridPlacementHandler::OnFrame()
{
    LightTiles();
}

void GridPlacementHandler::OnPlacementSelectionChanged(HeroGameplayView* hero)
{
    _lightsFor = hero;
    LightTiles();
}

void GridPlacementHandler::LightTiles()
{
    const HeroGameplayView* hero = _lightsFor.Get();
    for (const auto& area : _areas)
        if (area) area->SetLit(hero && !_map->IsHeroPresent(area->GetCoord()) && area->CanPlaceHero(*hero));
}

void GridPlacementHandler::OnRestrictPlacement(const std::vector<Int2>& tiles)
{
    for (const auto& area : _areas)
        if (area)
            area->SetIncludedInRestriction(tiles.empty() || std::ranges::find(tiles, area->GetCoord()) != tiles.end());
}

// --- following the touch

void GridPlacementHandler::OnTouchActive(int id, Vec2 position)
{
    HeroGameplayView* hero = _helper ? _helper->SelectedPlayerEntity() : nullptr;
    const engine::Camera* camera = The<GameplayCameraService>().LevelMainCamera();
    if (!hero || !camera || !Enabled() || id != _activeTouchId) return;

    engine::Ray ray = camera->RayThrough(position);
    ray.origin.z += SO_GameDefs::Current().DEPLOY_DRAG_FINGER_OFFSET; // shows the hero beside the finger, not under it
    if (!CancelDeployUI::IsUnder(position) && SnapToTile(ray, *hero)) return;
    _lastMatch = nullptr;
    FreeDrag(ray);
}

static PlacementArea* AreaOf(const engine::Hit& hit)
{
    auto* area = hit.collider->Host()->Get<PlacementArea>();
    if (!area)
        Logger::Error("There is not an PlacementArea attached to the collider found on the placementAreaMask",
                      Owner::Default);
    return area;
}

bool GridPlacementHandler::SnapToTile(const engine::Ray& ray, HeroGameplayView& hero)
{
    auto& picking = engine::Engine::Current()->Part<engine::Picking>();
    const auto hits = picking.Sweep(ray, SO_GameDefs::Current().HERO_SUMMON_STICKINESS, engine::Picking::Unlimited,
                                    GameLayers::PlacementMask());
    const TileView* own = _map->GetEntityOwnerTile(hero);
    PlacementArea *best = nullptr, *nearest = nullptr;
    float bestDistance = 0, nearestDistance = 0;
    for (const engine::Hit& hit : hits)
    {
        PlacementArea* area = AreaOf(hit);
        if (!area) continue;
        const bool isOwn = own && own == area->GetTile();
        if (!isOwn && _map->IsHeroPresent(area->GetCoord())) continue;
        const float distance = Distance(ray.At(hit.distance), hit.collider->WorldBounds().center);
        if (!nearest || distance < nearestDistance)
        {
            nearest = area;
            nearestDistance = distance;
        }
        const bool fits = area->MeetsRestrictions() && (isOwn || _map->CanPlaceHero(area->GetCoord(), hero));
        if (!fits || (best && distance >= bestDistance)) continue;
        best = area;
        bestDistance = distance;
    }
    if (!best)
    {
        if (nearest)
            Contingency::SuboptimalHovering::Fire({}, nearest->GetCoord(), true,
                                                  static_cast<float>(MainLoop::FrameTime()));
        return false;
    }
    if (_map->ContainsEntityView(best->GetCoord(), hero) || _map->TryPlaceHero(best->GetCoord(), hero))
        _lastMatch = best;
    return true;
}

void GridPlacementHandler::FreeDrag(const engine::Ray& ray)
{
    const auto distance = engine::Plane().Hit(ray);
    if (!distance) return;
    const Vec3 point = ray.At(*distance);
    _helper->FreeDragPlacementHero({point.x, FREE_DRAG_HEIGHT, point.z});
}

void GridPlacementHandler::OnTouchUp(int id, Vec2)
{
    if (!_helper || !Enabled() || id != _activeTouchId) return;
    _activeTouchId = NoTouch;
    const PlacementArea* match = _lastMatch.Get();
    if (match && match->MeetsRestrictions() && _helper->TryEnterRotationMode()) return;
    _helper->CancelPlacement();
    Contingency::FailedToPlaceHero::Fire();
}

// --- for others

PlacementArea* GridPlacementHandler::FindPlacementAreaFromWorldPos(Vec3 position) const
{
    const engine::Ray down{position + Vec3{0, 10, 0}, {0, -1, 0}};
    const auto hit = engine::Engine::Current()->Part<engine::Picking>().Cast(down, engine::Picking::Unlimited,
                                                                             GameLayers::PlacementMask());
    return hit.collider ? AreaOf(hit) : nullptr;
}

std::vector<PlacementArea*> GridPlacementHandler::GetRestrictedPlacementAreas() const
{
    std::vector<PlacementArea*> areas;
    for (const auto& area : _areas)
        if (area && area->MeetsRestrictions()) areas.push_back(area.Get());
    return areas;
}

Vec3 GridPlacementHandler::SnapWorldPositionToGrid(Vec3 position) const
{
    const PlacementArea* area = FindPlacementAreaFromWorldPos(position);
    return area ? area->Host()->Position() : position;
}
} // namespace battle
