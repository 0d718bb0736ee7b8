// What the headers of this folder promise, until it is built: there is nothing to see.
#include "battle/visuals/BattleVisuals.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/EnemyPathVisuals.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/FrameDispatchers.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/GamespaceUI.h"
#include "battle/visuals/GridRangeViewService.h"
#include "battle/visuals/HeroBarracksView.h"
#include "battle/visuals/ProjectileService.h"
#include "battle/visuals/VfxService.h"

namespace battle
{
float UnitGameplayView::GetPercentHealth() const
{
    const UnitState& state = State();
    return state.MaxHp < 1 ? 0 : static_cast<float>(state.CurHp) / static_cast<float>(state.MaxHp);
}

bool HeroGameplayView::DeployCooldownReady() const
{
    return State().RemainingDeployCDPercent == 0 || State().DeployCooldownSecondsRemaining == 0;
}

bool HeroGameplayView::NeglectingAbility() const
{
    const HeroState& state = State();
    return !state.HasAutoAbility && IsInPlay() && !state.IsDead && state.AbilState == sim::HeroAbilState::Activateable;
}

bool HeroGameplayView::GetBoostLevelMaxed() const
{
    return false;
}
int HeroGameplayView::GetBoostCost() const
{
    return 999;
}
bool HeroGameplayView::CanAffordBoost() const
{
    return false;
}
bool HeroGameplayView::CanBoost() const
{
    return false;
}
bool HeroGameplayView::TryBoost()
{
    return false;
}

struct GameplayEntityViewFactory::Pools
{
};
GameplayEntityViewFactory::GameplayEntityViewFactory() = default;
GameplayEntityViewFactory::~GameplayEntityViewFactory() = default;
void GameplayEntityViewFactory::Init(engine::SceneObject&, const std::vector<ViewAssetConfig>&) {}
HeroGameplayView* GameplayEntityViewFactory::CreateHeroView(const sim::HeroSnapshot&, sim::PlayerHandle)
{
    return nullptr;
}
EnemyGameplayView* GameplayEntityViewFactory::CreateEnemyView(const frames::EnemySpawnInitDataT&,
                                                              const data::EnemyDataT&)
{
    return nullptr;
}
RuneView* GameplayEntityViewFactory::CreateRuneView(const data::RunesDataT&)
{
    return nullptr;
}
GadgetView* GameplayEntityViewFactory::CreateGadgetView(const data::GadgetsDataT&)
{
    return nullptr;
}
void GameplayEntityViewFactory::ReturnView(IEntityView&) {}
void GameplayEntityViewFactory::OnDestroy() {}

void BuildMapPathVisuals(engine::SceneObject&, const LevelMapView&, bool) {}
void ScheduleImmediatePathVisual(const sim::Path&, data::ElementSystemTypes, const TransformMarker&) {}

const OptionalVfxParams& OptionalVfxParams::Default()
{
    static const OptionalVfxParams params{.lifetime = -1, .timeUpdateData = {TimeMode::ClientGameTick}};
    return params;
}

struct VfxService::Effects
{
};
VfxService::VfxService(engine::SceneObject&) {}
VfxService::~VfxService() = default;
VfxId VfxService::Spawn(const std::string&, const TargetingInfo&, const OptionalVfxParams&)
{
    return {};
}
void VfxService::Dispose(VfxId, EndVfx) {}
void VfxService::MarkPersistThroughLevelRestart(VfxId) {}
void VfxService::DisposeLevelVfx() {}
void VfxService::DisposeAllImmediate() {}
void VfxService::SetActiveLevelVfx(bool) {}
void VfxService::PlaySelectionVfx(const TargetingInfo&, float) {}
void VfxService::StopSelectionVfx() {}
void VfxService::Clear() {}
void VfxService::LoadInBackground(std::string) {}
engine::SceneObject* VfxService::GetVfxContainer() const
{
    return nullptr;
}
void VfxService::OnDestroy() {}

const std::string& SO_CommonVfxLibrary::GetDeathVfx(UnitDeathSizes) const
{
    return SmallDeathVfx;
}
const std::string& SO_CommonVfxLibrary::GetSpawnVfx(data::ElementSystemTypes) const
{
    return SpawnVfxFire;
}
const std::string& SO_CommonVfxLibrary::GetPathVisualTemplate(bool, data::ElementSystemTypes) const
{
    return FireTrailVfxGround;
}
std::vector<std::string> SO_CommonVfxLibrary::GetCommonAssets() const
{
    return {};
}
const SO_CommonVfxLibrary& CommonVfx()
{
    static const SO_CommonVfxLibrary none;
    return none;
}

struct ProjectileService::Flying
{
};
ProjectileService::ProjectileService() = default;
ProjectileService::~ProjectileService() = default;
const sim::ProjectileDefinition* ProjectileService::GetProjectileDef(std::string_view) const
{
    return nullptr;
}
sim::ProjectileHandle ProjectileService::LaunchProj(const sim::ProjectileDefinition&, Vec3, const TargetingInfo&, float,
                                                    const ClientProjectileParams&)
{
    return {};
}
void ProjectileService::SetFlightPercent(sim::ProjectileHandle, float) {}
void ProjectileService::DestroyProjectile(sim::ProjectileHandle) {}
void ProjectileService::DestroyAllProjectiles() {}
void ProjectileService::OnDestroy() {}

void SimToClientVfxDispatcher::ProcessUpdate(const frames::SimUpdateFrameT&) {}
void SimToClientSoundDispatcher::ProcessUpdate(const frames::SimUpdateFrameT&) {}

struct GameplayCameraService::Cameras
{
};
GameplayCameraService::GameplayCameraService() = default;
GameplayCameraService::~GameplayCameraService() = default;
void GameplayCameraService::Init(MainCamera*, const GameplayLevelData&) {}
Task<> GameplayCameraService::AssignCameras()
{
    return DoneTask();
}
Task<> GameplayCameraService::SetUpLevelCamera(CameraPlacement, float)
{
    return DoneTask();
}
void GameplayCameraService::SwitchToSecondaryPlacement() {}
void GameplayCameraService::SwitchToPrimaryPlacement() {}
void GameplayCameraService::SetCameraEnabled(bool) {}
engine::Camera* GameplayCameraService::LevelMainCamera() const
{
    return nullptr;
}
Vec2 GameplayCameraService::CanvasResolution() const
{
    return {};
}
void GameplayCameraService::SetPointsCounter(engine::SceneObject*) {}
bool GameplayCameraService::InActionCamState() const
{
    return false;
}
bool GameplayCameraService::IsMoving() const
{
    return false;
}
sim::TickModePreferences GameplayCameraService::GetPreferredTickMode() const
{
    return sim::TickModePreferences::NoPreference;
}
bool GameplayCameraService::EnableCameraToggleForLevel(const GameplayLevelData& level)
{
    return level.Id() == "level3" || level.Id() == "level5";
}
bool GameplayCameraService::EnableCameraAutoSwitchDuringDeploy(const GameplayLevelData& level)
{
    return level.Id() == "level2" || level.Id() == "level4";
}
void GameplayCameraService::OnDestroy() {}

EntityPickingService::EntityPickingService() = default;
bool EntityPickingService::TrySelect(ISelectable*)
{
    return false;
}
void EntityPickingService::TryDeselect(ISelectable*) {}
void EntityPickingService::DeselectAny() {}
sim::TickModePreferences EntityPickingService::GetPreferredTickMode() const
{
    return sim::TickModePreferences::NoPreference;
}
ISelectable* EntityPickingService::EvaluateTap(Vec2) const
{
    return nullptr;
}

struct CombatFloatyService::Floaties
{
};
CombatFloatyService::CombatFloatyService() = default;
CombatFloatyService::~CombatFloatyService() = default;
std::uint32_t CombatFloatyService::Request(FloatyStyle, const std::string&, const TargetingInfo&, const FloatyLook&)
{
    return NoFloaty;
}
std::uint32_t CombatFloatyService::RequestUI(FloatyStyle, const std::string&, engine::SceneObject&, const FloatyLook&)
{
    return NoFloaty;
}
void CombatFloatyService::ShowForTag(const TagInfo&, FloatyStyle, const std::string&, const FloatyLook&) {}
void CombatFloatyService::Dispose(std::uint32_t) {}
void CombatFloatyService::OnDestroy() {}

class GridRangeViewer : public engine::Component
{
};
GridRangeViewService::GridRangeViewService(engine::SceneObject&) {}
void GridRangeViewService::SetVisible(bool) {}

void BattleVisuals::Make(engine::SceneObject&, bool) {}
void BattleVisuals::Delete() {}

void GamespaceUI::Init() {}
void GamespaceUI::Deinitialize() {}
Vec2 GamespaceUI::WorldToCanvasPoint(Vec3)
{
    return {};
}
REFLECT(GamespaceUI, engine::Component)

void HeroBarracksView::Init() {}
void HeroBarracksView::PlayBarracksIdle() {}
void HeroBarracksView::PlaySummoningAnim() {}
void HeroBarracksView::PlayLevelUpAnim() {}
void HeroBarracksView::OnFrame() {}
REFLECT(HeroBarracksView, engine::Component)
} // namespace battle
