#include "battle/visuals/GameplayCameraService.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/SkillData.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameState.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/FocusedEntityCamera.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/TileObjectViews.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include "services/GameDefs.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/screens/ScreenDirector.h"
#include <cmath>

namespace battle
{
static const CamDefs& Defs()
{
    return SO_GameDefs::Current().Camera;
}

GameplayCameraService::GameplayCameraService()
{
    using This = GameplayCameraService;
    OnEntitySelectionChange::RegisterListener<&This::OnEntitySelected>(this);
    ClientActionCamEvent::RegisterListener<&This::OnSimActionCam>(this);
    ClientActionCastEvent::RegisterListener<&This::OnActionCast>(this);
    ClientActionInterruptedEvent::RegisterListener<&This::OnActionInterrupted>(this);
    ClientUnitDestroyedEvent::RegisterListener<&This::OnUnitDestroyed>(this);
    ClientBattleEndEvent::RegisterListener<&This::OnBattleEnd>(this);
    ClientLevelRestartEvent::RegisterListener<&This::OnRestart>(this);
    engine::FrameEvent::RegisterListener<&This::OnFrame>(this);
    ServicesManager::Share<IBattleCamera>(this);
}

GameplayCameraService::~GameplayCameraService() = default;

void GameplayCameraService::Init(engine::SceneObject& mainCamera, const GameplayLevelData& level)
{
    _mainCamera = mainCamera.Get<MainCamera>();
    if (!_mainCamera) Logger::Error("Initing with a missing camera", Owner::Tag10);
    _levelData = level;
}

// --- the level's own views

data::VirtualCameraTag GameplayCameraService::GetCamTag(CameraPlacement placement) const
{
    return _levelData ? _levelData->LevelCameras(0, placement == CameraPlacement::Primary) : data::VirtualCameraTag{};
}

Task<> GameplayCameraService::SetUpLevelCamera(CameraPlacement placement, float seconds)
{
    _placement = placement;
    if (_mainCamera && co_await _mainCamera->Set(GetCamTag(placement), seconds))
        CameraEvents::OnCameraReachedDestination::Fire();
}

void GameplayCameraService::SwitchToSecondaryPlacement()
{
    if (_placement == CameraPlacement::Primary)
        SetUpLevelCamera(CameraPlacement::Secondary, Defs().CAMERA_TRANSITION_DURATION).Forget();
}

void GameplayCameraService::SwitchToPrimaryPlacement()
{
    if (_placement == CameraPlacement::Secondary)
        SetUpLevelCamera(CameraPlacement::Primary, Defs().CAMERA_TRANSITION_DURATION).Forget();
}

Task<> GameplayCameraService::AssignCameras()
{
    InitializeMainCam().Forget();
    _entityFocusCams.clear();
    auto& battle = The<SimViewService>();
    std::vector<Ref<IEntityView>> entities;
    if (const PlayerView* player = battle.GetLocalPlayerView())
        for (HeroGameplayView* hero : player->GetViewList()) entities.emplace_back(hero);
    if (const LevelMapView* map = battle.GetMapView())
        for (GadgetView* gadget : map->GetGadgets()) entities.emplace_back(gadget);
    for (const auto& entity : entities) co_await AddFocusCamera(entity);
}

// The camera begins at the closer view, and moves back to the whole level.
Task<> GameplayCameraService::InitializeMainCam()
{
    co_await SetUpLevelCamera(CameraPlacement::Primary, 0);
    const auto primary = GetCamTag(CameraPlacement::Primary), secondary = GetCamTag(CameraPlacement::Secondary);
    const float seconds = Defs().LEVEL_START_CAMERA_LERP_TIME;
    if (seconds < 0 || primary == secondary || !_mainCamera) co_return;
    co_await _mainCamera->Set(secondary, 0);
    if (_mainCamera) co_await _mainCamera->Set(primary, seconds); // even if the player has selected a unit meanwhile
}

Task<> GameplayCameraService::AddFocusCamera(Ref<IEntityView> entity)
{
    const auto loaded =
        co_await The<ResourceCache>().LoadAssetToGroup<engine::Template>("camera_hero_focus", "main_combat");
    engine::SceneObject* container = _mainCamera ? _mainCamera->HeroFocusCameraContainer() : nullptr;
    if (!loaded || !container || !entity) co_return;
    engine::SceneObject* object = engine::Copy(*loaded->Root(), container);
    object->SetName("Focus Cam");
    auto* camera = object->Get<FocusedEntityCamera>();
    if (!camera || !_mainCamera->FindTagged(GetCamTag(CameraPlacement::Primary))) co_return;
    camera->Init(*entity.Get());
    _entityFocusCams.push_back({entity, camera});
}

// Returns the level's view from its primary placement, for the current size of the screen.
CameraView GameplayCameraService::LevelView() const
{
    const VirtualCameraTagger* level =
        _mainCamera ? _mainCamera->FindTagged(GetCamTag(CameraPlacement::Primary)) : nullptr;
    if (!level) return {};
    const Vec2 screen = engine::Engine::Current()->Part<engine::Screen>().Size();
    const engine::Lens& lens = level->GetCam()->GetLens();
    return {{level->Host()->Position(), level->Host()->Rotation()}, screen / (2 * lens.ScaleOn(screen)), lens};
}

// --- single units

FocusedEntityCamera* GameplayCameraService::FindFocusCamera(const IEntityView* entity) const
{
    for (const FocusCamera& focus : _entityFocusCams)
        if (entity && focus.entity.Get() == entity) return focus.camera.Get();
    return nullptr;
}

Task<> GameplayCameraService::MoveToFocus(float seconds)
{
    if (_mainCamera && _activeFocusCam && co_await _mainCamera->MoveTo(_activeFocusCam->GetCam(), seconds))
        CameraEvents::OnCameraReachedDestination::Fire();
}

Task<> GameplayCameraService::ReturnToLevel(float seconds)
{
    if (auto* active = std::exchange(_activeFocusCam, nullptr).Get()) active->Deselect();
    if (_mainCamera && co_await _mainCamera->ReturnToTag(seconds)) CameraEvents::OnCameraReachedDestination::Fire();
}

// Returns the seconds for the move to the focused unit: the farther it is, the longer the move takes.
float GameplayCameraService::ComputeTransitionDur() const
{
    const engine::Camera* camera = LevelMainCamera();
    if (!camera || !_activeFocusCam) return Defs().CAMERA_TRANSITION_DURATION;
    const float distance = Distance(camera->Host()->Position(), _activeFocusCam->Host()->Position());
    return Defs().HERO_FOCUS_TRANSITION_BASE +
           Defs().HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_AMOUNT *
               std::clamp(distance / Defs().HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_RANGE, 0.0f, 1.0f);
}

void GameplayCameraService::OnEntitySelected(ISelectable* selected)
{
    const GameState state = The<IGame>().State();
    if (state == GameState::WaitingForBattleEnd || state == GameState::WaitingForBattleEndTutorial) return;
    if (InActionCamState()) return;

    const auto* entity = dynamic_cast<IEntityView*>(selected);
    FocusedEntityCamera* camera = FindFocusCamera(entity);
    for (const FocusCamera& focus : _entityFocusCams)
        if (focus.camera) focus.camera->Deselect();
    if (!camera || !entity->IsInPlay()) return ReturnToLevel(ComputeTransitionDur()).Forget();
    _activeFocusCam = camera;
    camera->Select(LevelView());
    MoveToFocus(ComputeTransitionDur()).Forget();
}

// --- abilities

bool GameplayCameraService::AllowsActionCams() const
{
    return The<IGame>().AllowActionCams();
}

void GameplayCameraService::OnSimActionCam(const frames::ActionCamEventDataT& request)
{
    if (request.ActionSlotId != frames::ActionSlotId::CoreAbility || !AllowsActionCams()) return;
    const EntityViewManager& views = The<SimViewService>().GetEntityViewManager();
    const HeroGameplayView* hero = views.TryGetHeroView(request.SourceEntityHandle);
    if (!hero || !hero->State().AbilData || hero->State().AbilData->IsAutocast) return;
    if (!request.ShouldTrigger)
    {
        if (_activeFocusCam) _activeFocusCam->SetActionComplete();
        return;
    }

    // Looks between the hero and its targets, or without targets a step in front of it.
    Vec3 sum = hero->GetPosition();
    float count = 1;
    for (const sim::EntityHandle target : request.TargetEntityHandles)
        if (const IEntityView* view = views.TryGetEntityView(target))
        {
            sum += view->GetPosition();
            count++;
        }
    const Vec2 facing = sim::GridMath::GetFacingXZDirection(hero->State().SpawnFacing);
    const Vec3 focus = request.TargetEntityHandles.empty() ? sum + Vec3{facing.x, 0, facing.y} : sum / count;

    FocusedEntityCamera* camera = FindFocusCamera(hero);
    if (!camera) return;
    if (auto* active = _activeFocusCam.Get(); active && active != camera) active->Deselect();
    _activeFocusCam = camera;
    ActionCamStateStartEvent::Fire({request.TargetEntityHandles.begin(), request.TargetEntityHandles.end()});
    camera->ActivateActionCam(focus, LevelView());
    MoveToFocus(0).Forget();
}

void GameplayCameraService::OnActionCast(const frames::ActionCastEventDataT& action)
{
    if (!InActionCamState() || action.ActionSlotId != frames::ActionSlotId::CoreAbility) return;
    const auto* hero = The<SimViewService>().GetEntityViewManager().TryGetHeroView(action.SourceEntityHandle);
    if (FindFocusCamera(hero) == _activeFocusCam.Get()) _activeFocusCam->OnCast();
}

void GameplayCameraService::OnActionInterrupted(const frames::ActionInterruptedEventDataT& action)
{
    if (!InActionCamState() || action.ActionSlotId != frames::ActionSlotId::CoreAbility) return;
    const auto* hero = The<SimViewService>().GetEntityViewManager().TryGetHeroView(action.SourceEntityHandle);
    if (FindFocusCamera(hero) == _activeFocusCam.Get()) _activeFocusCam->SetActionComplete();
}

void GameplayCameraService::OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death)
{
    for (const FocusCamera& focus : _entityFocusCams)
        if (focus.entity && focus.camera && focus.camera.Get() == _activeFocusCam.Get() &&
            focus.entity->EntityHandle() == death.DestroyedEntityHandle)
            return ReturnToLevel(Defs().CAMERA_TRANSITION_DURATION).Forget();
}

void GameplayCameraService::OnBattleEnd(const sim::BattleEndData&)
{
    if (_activeFocusCam) ReturnToLevel(Defs().CAMERA_TRANSITION_DURATION).Forget();
}

// Returns to the level, because no event reports the end of an ability whose hero has been removed by the restart.
void GameplayCameraService::OnRestart(const frames::LevelRestartEventDataT&)
{
    if (_activeFocusCam) ReturnToLevel(0).Forget();
}

// --- frames

void GameplayCameraService::OnFrame()
{
    auto* active = _activeFocusCam.Get();
    if (!active) return;
    active->Update();
    if (active->IsComplete())
        ReturnToLevel(Defs().ACTION_CAM_LERP_OUT ? Defs().CAMERA_TRANSITION_DURATION : 0).Forget();
}

// --- queries

engine::Camera* GameplayCameraService::LevelMainCamera() const
{
    return _mainCamera ? _mainCamera->GetCamera() : nullptr;
}

void GameplayCameraService::SetCameraEnabled(bool isEnabled)
{
    if (engine::Camera* camera = LevelMainCamera()) camera->SetEnabled(isEnabled);
}

Vec2 GameplayCameraService::CanvasResolution() const
{
    return The<ScreenDirector>().GetCanvasSize();
}

void GameplayCameraService::SetPointsCounter(engine::SceneObject* counter)
{
    _pointsCounter = counter;
}

TargetingInfo GameplayCameraService::GetDeploymentCurrencyPos()
{
    TargetingInfo target;
    const engine::Camera* camera = LevelMainCamera();
    if (!camera) return target;
    const Vec2 screen = engine::Engine::Current()->Part<engine::Screen>().Size();
    Vec2 pixels{screen.x * 0.93f, screen.y * 0.23f};
    const engine::SceneObject* counter = _pointsCounter.Get();
    if (const auto* canvas = counter ? counter->GetInParents<engine::Canvas>() : nullptr)
        pixels = canvas->ToScreen(counter->Position());
    const engine::Ray ray = camera->RayThrough(pixels);
    if (!_pointsTarget)
    {
        _pointsTarget = camera->Host()->AddChild(Make<engine::SceneObject>("Points"));
        _pointsMarker = std::make_unique<TransformMarker>(_pointsTarget.Get());
    }
    _pointsTarget->SetPosition(ray.At(engine::Plane().Hit(ray).value_or(10)));
    target.Init(*_pointsMarker);
    return target;
}

bool GameplayCameraService::InActionCamState() const
{
    return _activeFocusCam && _activeFocusCam->InActionState();
}

bool GameplayCameraService::IsMoving() const
{
    return InActionCamState() || (_mainCamera && _mainCamera->IsBlending());
}

sim::TickModePreferences GameplayCameraService::GetPreferredTickMode() const
{
    const bool isSlow = _levelData && !_levelData->IsPvp() && _activeFocusCam && _activeFocusCam->InTimeSlowingState();
    return isSlow ? sim::TickModePreferences::SlowMo : sim::TickModePreferences::NoPreference;
}

bool GameplayCameraService::EnableCameraToggleForLevel(const GameplayLevelData& level)
{
    return level.Id() == "level3" || level.Id() == "level5";
}

bool GameplayCameraService::EnableCameraAutoSwitchDuringDeploy(const GameplayLevelData& level)
{
    return level.Id() == "level2" || level.Id() == "level4";
}
} // namespace battle
