#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"

namespace sim
{
using enum data::LogicEventTypes;
using data::ActionSlots, data::EntityContextVariables;

void PassiveSkill::Start(SkillContextHandle handle, TimeStreamHandle timeStream, const SkillContextBase* from)
{
    _isCrit = from && from->GetTag() != SkillContextTag::None && from->IsCrit();
    SkillContextBase::Start(*this, handle, timeStream, from ? from->GetTag() : SkillContextTag::None);
}

void PassiveSkill::SetClocks(float interval, float cooldown)
{
    _interval = Ticker(interval);
    _cooldown = CooldownTracker(cooldown);
}

void PassiveSkill::Advance(float dt)
{
    for (int due = _interval.ProgressTimeAndGetTicks(dt); due > 0 && IsActive(); due--) HandleInterval();
    _cooldown.Update(dt);
}

void PassiveSkill::HandleInterval()
{
    RunEventLogic(OnSkillInterval);
    RunEventLogic(OnPassiveInterval);
}

// The cooldowns of passives are in whole seconds, except those of runes.
static float GetWholeSeconds(float seconds)
{
    return static_cast<float>(ToInteger(seconds));
}

// Passive skills of units

void UnitPassiveSkillContext::Start(SkillContextHandle handle, const StatusEffectApplication* effect,
                                    const data::TraitsDataT* trait)
{
    _isOver = false;
    _hostStatusEffect = effect ? &effect->GetDefinition() : nullptr;
    _trait = trait;
    const SkillContextHandle from = effect ? effect->GetApplicationContext().sourceSkillContext : SkillContextHandle();
    PassiveSkill::Start(handle, MAIN_SIM_HANDLE, _context.GetSkillContextSystem().GetActiveContext(from));

    EventHub& hub = _context.GetEventHub();
    using Self = UnitPassiveSkillContext;
    if (HasLogic(OnLinkedStatusRefreshed))
        StatusEffectRefreshedEvent::RegisterListener<&Self::HandleStatusEffectRefresh>(hub, this);
    if (HasLogic(OnOwnerBasicAttackWindup)) ActionWindupEvent::RegisterListener<&Self::HandleActionWindup>(hub, this);
    if (HasLogic(OnOwnerAbilityCast)) ActionCastEvent::RegisterListener<&Self::HandleActionCast>(hub, this);
    if (HasLogic(OnUnitEnteredPlay)) UnitEnteredPlayEvent::RegisterListener<&Self::HandleUnitEnteredPlay>(hub, this);
    if (HasLogic(OnUnitDamaged) || HasLogic(OnOwnerAttacked))
        AttackOperationResolvedEvent::RegisterListener<&Self::HandleAttackOpResolved>(hub, this);
    if (HasLogic(OnSellHero))
        HeroSummonStateChangedEvent::RegisterListener<&Self::HandleHeroSummonStatusChanged>(hub, this);
    _context.GetCombatManager().AddProcessor(GetOwnerHandle(), *this);

    const EntitySystem& entities = _context.GetEntitySystem();
    const PassiveData& script = GetSkillData();
    SetClocks(entities.ExtractFloatData(GetSourceEntityHandle(), script.Interval, this),
              GetWholeSeconds(entities.ExtractFloatData(GetSourceEntityHandle(), script.Cooldown, this)));
    if (effect) RunEventLogic(OnLinkedStatusApplied);
}

void UnitPassiveSkillContext::RunExpireLogic()
{
    if (std::exchange(_isOver, true)) return;
    RunEventLogic(OnLinkedStatusRemoved);
    ExpireAffectorsLinkedToSkill();
}

void UnitPassiveSkillContext::Expire()
{
    EventHub& hub = _context.GetEventHub();
    using Self = UnitPassiveSkillContext;
    StatusEffectRefreshedEvent::UnregisterListener<&Self::HandleStatusEffectRefresh>(hub, this);
    ActionWindupEvent::UnregisterListener<&Self::HandleActionWindup>(hub, this);
    ActionCastEvent::UnregisterListener<&Self::HandleActionCast>(hub, this);
    UnitEnteredPlayEvent::UnregisterListener<&Self::HandleUnitEnteredPlay>(hub, this);
    AttackOperationResolvedEvent::UnregisterListener<&Self::HandleAttackOpResolved>(hub, this);
    HeroSummonStateChangedEvent::UnregisterListener<&Self::HandleHeroSummonStatusChanged>(hub, this);
    _context.GetCombatManager().RemoveProcessor(GetOwnerHandle(), *this);
    SkillContextBase::Expire();
}

std::optional<float> UnitPassiveSkillContext::TryGetHeroTraitFloatVariableValue(std::string_view name) const
{
    if (GetSkillData().SkillProfile != data::SkillProfiles::HeroTrait) return {};
    return HeroStatsUtility::TryGetTraitVariableValue(name, _trait, _context.GetGameDataProvider());
}

void UnitPassiveSkillContext::HandleStatusEffectRefresh(IUnit& unit, StatusEffectApplication& effect)
{
    if (IsActive() && unit.GetEntityHandle() == GetOwnerHandle() && &effect.GetDefinition() == _hostStatusEffect)
        RunEventLogic(OnLinkedStatusRefreshed);
}

void UnitPassiveSkillContext::HandleActionWindup(SkillHandle action, SkillContextHandle)
{
    RunOwnerActionLogic(OnOwnerBasicAttackWindup, ActionSlots::BasicAttack, action);
}

void UnitPassiveSkillContext::HandleActionCast(SkillHandle action, SkillContextHandle)
{
    RunOwnerActionLogic(OnOwnerAbilityCast, ActionSlots::CoreAbility, action);
}

void UnitPassiveSkillContext::RunOwnerActionLogic(data::LogicEventTypes event, ActionSlots slot, SkillHandle skill)
{
    IUnit* owner = _context.GetEntitySystem().GetActiveEntity<IUnit>(GetOwnerHandle());
    const IAction* action = owner ? owner->GetActionControl().GetCurrentlyAssignedAction(slot) : nullptr;
    if (!IsActive() || !action || action != _context.GetSkillContextSystem().GetActiveSkill(skill)) return;
    const IUnit* first = action->GetFirstTarget();
    const auto target =
        _values.Bind(EntityContextVariables::CastTargetEntity, first ? first->GetEntityHandle() : EntityHandle());
    RunEventLogic(event);
}

void UnitPassiveSkillContext::HandleUnitEnteredPlay(EntityHandle unit)
{
    if (!IsActive()) return;
    const auto entering = _values.Bind(EntityContextVariables::UnitEnteringPlay, unit);
    RunEventLogic(OnUnitEnteredPlay);
}

void UnitPassiveSkillContext::HandleAttackOpResolved(const AttackData& attack, float)
{
    if (IsActive()) RunAttackLogic(OnUnitDamaged, attack);
    if (IsActive() && attack.targetHandle == GetOwnerHandle()) RunAttackLogic(OnOwnerAttacked, attack);
}

// Notifies the script of every hero that is sold, no matter which player owns it.
void UnitPassiveSkillContext::HandleHeroSummonStatusChanged(PlayerHero& hero, bool, HeroSummonCause cause)
{
    if (!IsActive() || cause != HeroSummonCause::Sold) return;
    const auto sold = _values.Bind(EntityContextVariables::HeroSold, hero.GetHeroSpawnInstance().GetEntityHandle());
    RunEventLogic(OnSellHero);
}

float UnitPassiveSkillContext::ProcessOutgoingDamage(EntityHandle target, SkillContextBase* skill,
                                                     const CombatValue& value)
{
    return IsActive() ? ProcessDamage(OnProcessOwnerOutgoingDamage, target, skill, value) : value.amount;
}

float UnitPassiveSkillContext::ProcessIncomingDamage(EntityHandle target, SkillContextBase* skill,
                                                     const CombatValue& value)
{
    return IsActive() ? ProcessDamage(OnProcessOwnerIncomingDamage, target, skill, value) : value.amount;
}

float UnitPassiveSkillContext::ProcessOutgoingHeal(EntityHandle target, SkillContextBase* skill,
                                                   const CombatValue& value)
{
    return IsActive() ? ProcessHeal(OnProcessOwnerOutgoingHealing, target, skill, value) : value.amount;
}

float UnitPassiveSkillContext::ProcessIncomingHeal(EntityHandle target, SkillContextBase* skill,
                                                   const CombatValue& value)
{
    if (!IsActive() || value.contextTags != data::ContextTagTypes::None) return value.amount;
    return ProcessHeal(OnProcessOwnerIncomingHealing, target, skill, value);
}

int UnitPassiveSkillContext::ProcessSellValue(int value)
{
    if (!IsActive() || !HasLogic(OnOwnerCalculateSellValue)) return value;
    const auto variable = _values.Bind("hero_sell_value", static_cast<float>(value));
    const auto sold = _values.Bind(EntityContextVariables::HeroSold, GetOwnerHandle());
    RunEventLogic(OnOwnerCalculateSellValue);
    return ToInteger(Max(0.0f, _values.GetFloatVar("hero_sell_value")));
}

float UnitPassiveSkillContext::ProcessCritChance(float chance)
{
    if (!IsActive() || !HasLogic(OnOwnerCalculateCritChance)) return chance;
    const auto variable = _values.Bind("crit_chance", chance);
    RunEventLogic(OnOwnerCalculateCritChance);
    return Max(0.0f, _values.GetFloatVar("crit_chance"));
}

// Passive skills of runes

void RuneTileSkillContext::Start(SkillContextHandle handle)
{
    PassiveSkill::Start(handle, {}, nullptr);
    SetClocks(GetSkillData().Interval.RawValue, GetSkillData().Cooldown.RawValue);
    _context.GetCombatManager().AddProcessor(GetOwnerHandle(), *this);
}

void RuneTileSkillContext::Expire()
{
    _context.GetCombatManager().RemoveProcessor(GetOwnerHandle(), *this);
    SkillContextBase::Expire();
}

float RuneTileSkillContext::ProcessOutgoingDamage(EntityHandle target, SkillContextBase* skill,
                                                  const CombatValue& value)
{
    return ProcessDamage(OnProcessOwnerOutgoingDamage, target, skill, value);
}

float RuneTileSkillContext::ProcessOutgoingHeal(EntityHandle target, SkillContextBase* skill, const CombatValue& value)
{
    return ProcessHeal(OnProcessOwnerOutgoingHealing, target, skill, value);
}

// Passive skills of projectiles

void ProjectileSkillContext::Start(SkillContextHandle handle, SkillContextBase& from, ProjectileHandle projectile,
                                   bool copyVariables)
{
    _projectile = projectile;
    PassiveSkill::Start(handle, from.GetTimeStream(), &from);
    AddProjectile(projectile);
    if (copyVariables) _values.CopySharedFloatVars(from.GetValues());

    const EntitySystem& entities = _context.GetEntitySystem();
    const PassiveData& script = GetSkillData();
    SetClocks(entities.ExtractFloatData(GetSourceEntityHandle(), script.Interval, &from),
              GetWholeSeconds(entities.ExtractFloatData(GetSourceEntityHandle(), script.Cooldown, &from)));
    _context.GetTimeSystem().Subscribe(*this, from.GetTimeStream());
}

void ProjectileSkillContext::Expire()
{
    _context.GetTimeSystem().Unsubscribe(*this);
    SkillContextBase::Expire();
}

bool ProjectileSkillContext::ReadyToExpire() const
{
    const SimulationProjectile* projectile = _context.GetProjSystem().TryGetProjectile(_projectile);
    return !projectile || !projectile->IsActive();
}
} // namespace sim
