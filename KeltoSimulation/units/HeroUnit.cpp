#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/map/LevelMap.h"

namespace sim
{
static UnitTraits TraitsOf(ISimContext& context, const HeroIdentity& hero)
{
    const HeroRules rules{context.GetGameDataProvider(), context.GetSkillDefs(), context.GetVarSystem()};
    return {.dataId = hero.HeroInstance->Id,
            .element = hero.HeroData->Element,
            .deathDuration = hero.HeroData->DeathDuration,
            .startingStats = HeroStatsUtility::GetCoreStatsForHero(*hero.HeroInstance, rules)};
}

HeroUnit::HeroUnit(ISimContext& context, HostilityGroup team, const HeroIdentity& hero)
    : Unit(context, EntityType::Hero, hero, team, TraitsOf(context, hero))
{
    if (hero.HeroData->Block > 0 && hero.HeroData->Placement != data::EntityPlacementFlags::HIGH)
        _blocking.emplace(context, *this);
}

void HeroUnit::EnterPlay()
{
    _boostLevel = 0;
    SetOnTile(_tile);
    const HeroIdentity& hero = GetHero();
    IAction* ability = GetCoreAbility();
    if (const std::string& mana = hero.HeroData->StartingManaVar; ability && !mana.empty())
        if (const auto value = _context.GetVarSystem().TryGetFloatVar(mana, *hero.HeroInstance))
            ability->SetManaVal(*value);
    GetActionControl().ForceAction(data::ActionSlots::Deploy);
    HeroSpawnedEvent::Fire(_context.GetEventHub(), *this);
}

void HeroUnit::UpdateBeforeActions()
{
    if (_blocking) _blocking->UpdateActivity();
}

void HeroUnit::SetOnTile(Tile* tile)
{
    _tile = tile;
    if (!tile) return;
    const Vec3 pos = tile->GetPosition();
    TryMovePos({pos.x, pos.z}, true);
}

Vec3 HeroUnit::GetPosition() const
{
    return _tile ? _tile->GetPosition() : Unit::GetPosition();
}

// A hero has no goal. Warns only once, since sorting calls this repeatedly.
float HeroUnit::GetGoalDistance() const
{
    if (!std::exchange(_wasAskedForGoal, true))
        Logger::Warning("You're using a goal distance compare on an entity with no goal.", Owner::Tag10,
                        {{"hero", GetDataId()}});
    return Unit::GetGoalDistance();
}

void HeroUnit::SetDefaultFacing(data::Facing facing)
{
    _spawnedFacing = facing;
    _turning.SetDefaultFacing(GridMath::GetFacingXZDirection(facing));
}

void HeroUnit::HandleRestart()
{
    _spawnedFacing = data::Facing::NONE;
    if (_blocking) _blocking->Restart();
    Unit::HandleRestart();
}

// The hero's ability

bool HeroUnit::AbilityReadyWithTargets()
{
    const IAction* ability = GetCoreAbility();
    return ability && ability->ReadyWithTargets() && ability->CurrentlyHasTargets();
}

bool HeroUnit::TryUseAbility()
{
    if (!_isAbilityEnabled)
    {
        Logger::Info("Attempting to use ability but it has been disabled by tutorials!", Owner::Tag10, {},
                     ReportingMethod::LocalOnly);
        return false;
    }
    const IAction* ability = GetCoreAbility();
    if (!ability || !ability->ReadyWithTargets()) return false;
    HeroAbilityCommandEvent::Fire(_context.GetEventHub(), *this);
    GetActionControl().ForceAction(data::ActionSlots::CoreAbility);
    return true;
}

bool HeroUnit::CancelAbility()
{
    IAction* ability = GetCoreAbility();
    if (!ability || !ability->IsActive()) return false;
    HeroAbilityCommandEvent::Fire(_context.GetEventHub(), *this);
    ability->Interrupt();
    return true;
}

HeroAbilState HeroUnit::GetAbilState()
{
    const IAction* ability = GetCoreAbility();
    if (!ability) return HeroAbilState::NotUsable;
    if (ability->ReadyWithTargets()) return HeroAbilState::Activateable;
    const ActionPhases phase = ability->GetPhase();
    const bool isCancelable = phase == ActionPhases::TargetingBuffer || phase == ActionPhases::Preperation;
    return isCancelable ? HeroAbilState::Cancelable : HeroAbilState::NotUsable;
}

std::optional<float> HeroUnit::GetTimerPercent()
{
    const IAction* ability = GetCoreAbility();
    const auto casts = ability ? ability->GetTimerPercent() : std::nullopt;
    return casts ? casts : GetStatusEffects().GetTimerPercent();
}

// Boosts

bool HeroUnit::GetBoostLevelIsMaxed() const
{
    const Constants constants(_context.GetGameDataProvider());
    const int priceCount = static_cast<int>(constants.GetPvpBoostCostFlat().size());
    return _boostLevel >= std::min(constants.GetPvpBoostLevelMax(), priceCount);
}

int HeroUnit::GetBoostCost() const
{
    const Constants constants(_context.GetGameDataProvider());
    const int flat = constants.GetPvpBoostCostFlat().at(static_cast<std::size_t>(_boostLevel));
    const int cost = GetHero().HeroData->Cost * (_boostLevel + 1);
    return flat + ToInteger(std::ceil(constants.GetPvpBoostCostPercent() * static_cast<float>(cost) / 100));
}
} // namespace sim
