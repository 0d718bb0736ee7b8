#include "battle/visuals/HeroGameplayView.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/visuals/ActionCamHealthVisibility.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "services/above/TutorialEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include <cmath>

namespace battle
{
using namespace TutorialEvents::Contingency;

static constexpr float unchanged = 0x1p-23f;

static LevelMapView* Map()
{
    return The<SimViewService>().GetMapView();
}

static bool PlaysItself()
{
    const sim::AutoState state = The<SimViewService>().GetGameSimView().GetAutoState();
    return state == sim::AutoState::AutoplayActive || state == sim::AutoState::AutoplayActiveAndDiverged;
}

static Quat Look(data::Facing facing)
{
    const Vec2 direction = sim::GridMath::GetFacingXZDirection(facing);
    return facing == data::Facing::NONE ? Quat{} : Quat::LookRotation({direction.x, 0, direction.y});
}

void HeroGameplayView::SetSpawnFacing(data::Facing facing)
{
    _state.SpawnFacing = facing;
    Turn(Look(facing));
}

// --- entering and leaving play

void HeroGameplayView::BindToSim(const sim::HeroSnapshot& hero, sim::PlayerHandle owner, bool hasAutoAbility,
                                 const UnitViewBindingData& binding)
{
    _state = {};
    _state.Progress = hero;
    _state.OwningPlayerHandle = owner;
    _state.HasAutoAbility = hasAutoAbility;
    _state.HeroData = Hero::GetHeroData(hero.Id);
    _state.PlacementType = _state.HeroData ? _state.HeroData->Placement : data::EntityPlacementFlags::NONE;
    _state.Cost = sim::HeroUtility::GetBaseCost(hero, The<GameDataService>());
    _state.HeroScore = Hero::ComputeHeroScore(hero);
    BindNewUnitView(binding);
    SetSpawnFacing(data::Facing::WEST);
    UpdateSkillData();
}

// Returns null if there is no such skill.
static const sim::ActionData* FindAction(std::string_view address)
{
    return The<SkillDefinitionService>().GetActionData(address);
}

static const sim::GridRange* RangeOf(const sim::ActionData* action, const sim::HeroSnapshot& hero)
{
    return action ? The<TargetingService>().TryGetRange(action->TargetingGrid, &hero) : nullptr;
}

const sim::ActionData* HeroGameplayView::FindAbility(const sim::HeroSnapshot& hero)
{
    const auto* rank = sim::HeroStatsUtility::GetHeroStatsSkillRankData(hero, The<GameDataService>());
    return rank ? FindAction(rank->AbilityDef) : nullptr;
}

void HeroGameplayView::UpdateSkillData()
{
    _state.AbilData = FindAbility(_state.Progress);
    _state.AttackData = _state.HeroData ? FindAction(_state.HeroData->AutoAttack.Str()) : nullptr;
    _state.AttackGrid = RangeOf(_state.AttackData, _state.Progress);
}

void HeroGameplayView::NotifyActionBindingChanged(data::ActionSlots slot, const std::string& newDataId)
{
    if (slot == data::ActionSlots::CoreAbility) _state.AbilData = FindAction(newDataId);
    if (slot != data::ActionSlots::BasicAttack) return;
    _state.AttackData = FindAction(newDataId);
    _state.AttackGrid = RangeOf(_state.AttackData, _state.Progress);
}

void HeroGameplayView::UpdateProg(int level, int ascension, int evolution, int skill)
{
    _state.Progress.Level = level;
    _state.Progress.Ascension = ascension;
    _state.Progress.Evo = evolution;
    _state.Progress.Skill = skill;
    UpdateSkillData();
    GameEvents::ClientHeroProgressionStateChanged::Fire(*this);
}

void HeroGameplayView::InitDragView()
{
    Host()->SetActive(true);
    Host()->SetLocalRotation({});
    SetSpawnFacing(data::Facing::WEST);
    MaterialController().EnterDefault();
}

void HeroGameplayView::SetHeroInPlay(const HeroViewDeployData& deployData)
{
    if (IsInPlay())
    {
        Logger::Warning("Setting hero view in play when it is already in play...", Owner::Tag10, {},
                        ReportingMethod::LocalOnly);
        return;
    }
    if (LevelMapView* map = Map()) map->TryPlaceHero(deployData.TileCoord, *this);
    SetSpawnFacing(deployData.SpawnFacing);
    SetInPlay(deployData.EntityHandle, deployData.TimeStreamHandle);
    ClientHeroDeployEvent::Fire(*this);
    GameEvents::ClientHeroDeployStateChanged::Fire(*this);
}

void HeroGameplayView::RemoveHeroFromPlay()
{
    if (!IsInPlay())
    {
        Logger::Warning("Removing a hero from play when it is not in play...", Owner::Tag10, {},
                        ReportingMethod::LocalOnly);
        return;
    }
    The<VfxService>().Dispose(_abilityTellVfx);
    if (LevelMapView* map = Map()) map->RemoveHeroFromMap(*this);
    RemoveFromPlay();
    GameEvents::ClientHeroDeployStateChanged::Fire(*this);
}

void HeroGameplayView::OnRestartInternal()
{
    SetSpawnFacing(data::Facing::WEST);
    The<VfxService>().Dispose(_abilityTellVfx);
}

void HeroGameplayView::OnUnitDeathInternal(const frames::UnitDestroyedEventDataT& death)
{
    if (death.DestroyType == frames::DestroyType::KilledInCombat)
    {
        ClientHeroDeathEvent::Fire(*this);
        auto* killer = The<SimViewService>().GetEntityViewManager().TryGetEnemyView(death.KillerEntityHandle);
        if (killer) EnemyKillsHero::Fire(*killer, *this);
    }
    if (LevelMapView* map = Map()) map->RemoveHeroFromMap(*this);
}

void HeroGameplayView::Dispose()
{
    UnitGameplayView::Dispose();
    if (!Alive()) return;
    SetSpawnFacing(data::Facing::WEST);
    The<VfxService>().Dispose(_abilityTellVfx);
}

// --- updates from frames

void HeroGameplayView::UpdateInPlayHero(const frames::ClientDeployedHeroStateT& state)
{
    UpdateInPlayUnit(state.State);
    const frames::HeroOnlyStatsT& stats = state.HeroStats;
    _state.SellValue = stats.SellValue;
    _state.MaxMp = stats.MaxMp;
    _state.CurAtk = stats.CurAtk;
    _state.AbilState = frames::Convert(state.AbilState.AbilState);
    _state.AbilReadyWithTargets = state.AbilState.ReadyWithTargets;

    // Shows the effect of automatic boosts only: when the player boosts the hero, TryBoost has already shown it.
    const int boosts = std::exchange(_state.BoostLevel, stats.BoostLevel);
    if (boosts < stats.BoostLevel && PlaysItself()) PlayBoostVfx();

    const bool hasManaChanged = std::exchange(_state.CurMp, stats.CurMp) != stats.CurMp;
    _state.ManaProgressPercent =
        stats.MaxMp < 1 ? 0 : static_cast<float>(stats.CurMp) / static_cast<float>(stats.MaxMp);
    if (hasManaChanged)
    {
        GameEvents::ClientHeroManaChanged::Fire(*this);
        if (!_state.HasAutoAbility && _state.ManaProgressPercent >= 1) PlayAbilityTellVfx();
    }
    if (boosts != stats.BoostLevel)
    {
        GameEvents::ClientHeroBoostChanged::Fire(*this);
        TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::HeroBoosted);
    }

    const int charges = std::exchange(_state.VisibleChargeCount, stats.VisibleChargeCount);
    const int mostCharges = std::exchange(_state.MaxChargeCount, stats.MaxChargeCount);
    _state.ChargeSlot = stats.ChargeSlot;
    if (charges != stats.VisibleChargeCount || mostCharges != stats.MaxChargeCount)
        ClientHeroChargeValueChangedEvent::Fire(*this);
    if (charges < stats.VisibleChargeCount) PlayAbilityTellVfx();
    _state.TimerPercent = stats.TimerPercent;
}

void HeroGameplayView::UpdateOutOfPlayHero(const frames::ClientUndeployedHeroStateT& state)
{
    const auto change = [](float& value, float now) {
        now = std::abs(now) < unchanged ? 0 : now;
        return std::abs(std::exchange(value, now) - now) >= unchanged;
    };
    const bool hasPercentChanged = change(_state.RemainingDeployCDPercent, state.CdPercent);
    const bool haveSecondsChanged = change(_state.DeployCooldownSecondsRemaining, state.CdSeconds);
    if (hasPercentChanged || haveSecondsChanged) GameEvents::ClientHeroDeployCooldownChanged::Fire(*this);
    if (std::exchange(_state.Cost, state.Cost) != state.Cost) GameEvents::ClientHeroCostChanged::Fire(*this);
    if (std::exchange(_state.BoostLevel, 0) != 0) GameEvents::ClientHeroBoostChanged::Fire(*this);
    _state.LastOutOfPlaySeconds = The<SimViewService>().GetMainSimElapsedTime();
}

bool HeroGameplayView::DeployCooldownReady() const
{
    return _state.RemainingDeployCDPercent == 0 || _state.DeployCooldownSecondsRemaining == 0;
}

// --- actions

void HeroGameplayView::OnActionPrep(data::ActionSlots slot)
{
    if (slot != data::ActionSlots::Deploy) return;
    MaterialController().PlayDeploy();
    The<VfxService>().Spawn(CommonVfx().GetSpawnVfx(_state.Element),
                            Following(GetTransformMarker(data::EntityMarkers::Root)),
                            {.lifetime = 2, .timeUpdateData = {TimeMode::Timestream, TimestreamHandle()}});
}

void HeroGameplayView::OnActionBuffered(data::ActionSlots slot)
{
    if (slot != data::ActionSlots::CoreAbility) return;
    _bufferVfxId = The<VfxService>().Spawn(CommonVfx().AbilityBufferedVfx,
                                           Following(GetTransformMarker(data::EntityMarkers::HitLocation)));
    if (!_state.HasAutoAbility) FullyDecay::Fire(ContingencyType::AbilityNeglect);
}

void HeroGameplayView::OnActionWindup(data::ActionSlots slot)
{
    OnActionInterrupted(slot);
    if (slot == data::ActionSlots::CoreAbility && !_state.HasAutoAbility)
        FullyDecay::Fire(ContingencyType::AbilityNeglect);
}

void HeroGameplayView::OnActionInterrupted(data::ActionSlots slot)
{
    if (slot != data::ActionSlots::CoreAbility) return;
    The<VfxService>().Dispose(std::exchange(_bufferVfxId, std::nullopt));
}

bool HeroGameplayView::NeglectingAbility() const
{
    return !_state.HasAutoAbility && IsInPlay() && !_state.IsDead &&
           _state.AbilState == sim::HeroAbilState::Activateable;
}

void HeroGameplayView::OnTick(float seconds)
{
    if (NeglectingAbility()) AbilityNeglect::Fire(_state.Progress.Id.Str(), seconds);
}

void HeroGameplayView::PlayAbilityTellVfx()
{
    auto& vfx = The<VfxService>();
    vfx.Dispose(_abilityTellVfx);
    _abilityTellVfx = vfx.Spawn(CommonVfx().AbilityTellVfx, Fixed(Overhead().GetPosition()), {.lifetime = 2});
}

void HeroGameplayView::PlayBoostVfx()
{
    The<VfxService>().Spawn("vfx_level_up_battleSize", Following(GetTransformMarker(data::EntityMarkers::Root)),
                            {.lifetime = 2});
}

// --- boosts

bool HeroGameplayView::GetBoostLevelMaxed() const
{
    return _state.BoostLevel >= Constants().GetPvpBoostLevelMax();
}

int HeroGameplayView::GetBoostCost() const
{
    const Constants constants;
    const std::vector<int> flat = constants.GetPvpBoostCostFlat();
    const auto level = static_cast<std::size_t>(_state.BoostLevel);
    if (GetBoostLevelMaxed() || level >= flat.size() || !_state.HeroData) return 999;
    const auto cost = static_cast<float>(_state.HeroData->Cost * (_state.BoostLevel + 1));
    return flat[level] + static_cast<int>(std::ceil(constants.GetPvpBoostCostPercent() * cost / 100));
}

bool HeroGameplayView::CanAffordBoost() const
{
    const PlayerView* player = The<SimViewService>().GetLocalPlayerView();
    return player && player->DeploymentCurrency() >= GetBoostCost();
}

bool HeroGameplayView::CanBoost() const
{
    return The<SimViewService>().IsLocalPlayer(_state.OwningPlayerHandle) && CanAffordBoost();
}

bool HeroGameplayView::TryBoost()
{
    ClientInputBuffer* commands = SimInputService::Commands();
    if (!commands || !CanBoost()) return false;
    PlayBoostVfx();
    commands->BoostHero(_state.OwningPlayerHandle, EntityHandle());
    return true;
}

// --- queries

const TileView* HeroGameplayView::GetTile() const
{
    const LevelMapView* map = Map();
    return map ? map->GetEntityOwnerTile(*this) : nullptr;
}

bool HeroGameplayView::IsHealer() const
{
    return _state.AttackData &&
           _state.AttackData->TargetFilteringData.AllyEnemyTargeting == data::AllyEnemyTargetOptions::Ally;
}

bool HeroGameplayView::ShouldShowHealthBar() const
{
    if (!IsInPlay() || _state.IsDead) return false;
    const auto& camera = The<ActionCamHealthVisibilityTracker>();
    if (camera.IsActive()) return camera.ForceShowHealthBar(EntityHandle());
    const bool isSelected = The<EntityPickingService>().GetSelected() == static_cast<const ISelectable*>(this);
    return _state.CurHp > 0 && !isSelected;
}

bool HeroGameplayView::CanBeSelected() const
{
    return !PlaysItself();
}

bool HeroGameplayView::CanBePicked() const
{
    const float now = The<SimViewService>().GetMainSimElapsedTime();
    return now - _state.LastOutOfPlaySeconds >= Constants().GetHeroDeployReselectDelay();
}
} // namespace battle
