#include "KeltoSimulation/skills/SkillContext.h"
#include "KeltoSimulation/SimRandom.h"
#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/skills/LogicSteps.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
using enum data::LogicEventTypes;
using data::EntityContextVariables, data::SkillContextVariables;

// Sets the tags of the attack or heal that the script is handling, for a scope.
class TagScope
{
  public:
    TagScope(data::ContextTagTypes& tags, data::ContextTagTypes now) : _tags(tags), _before(std::exchange(tags, now)) {}
    ~TagScope() { _tags = _before; }
    TagScope(const TagScope&) = delete;

  private:
    data::ContextTagTypes& _tags;
    const data::ContextTagTypes _before;
};

void SkillContextBase::Start(const ISkill& skill, SkillContextHandle handle, TimeStreamHandle timeStream,
                             SkillContextTag tag)
{
    _handle = handle;
    _hostSkill = skill.GetSkillHandle();
    _skillData = &skill.GetSkillData();
    _owner = skill.GetOwnerHandle();
    _source = skill.GetSourceEntityHandle();
    _timeStream = timeStream;
    _tag = tag;
    _isEndless = false;
    _values.Start(skill, handle);

    EventHub& hub = _context.GetEventHub();
    if (HasLogic(OnSkillAttackedEntity))
        AttackOperationResolvedEvent::RegisterListener<&SkillContextBase::HandleAttackResolved>(hub, this);
    if (HasLogic(OnUnitKilled) || HasLogic(OnOwnerKilledUnit) || HasLogic(OnSkillKilledUnit))
        UnitWillBeDestroyedEvent::RegisterListener<&SkillContextBase::HandleUnitKilled>(hub, this);
    if (HasLogic(OnOwnerStunned)) UnitStunnedEvent::RegisterListener<&SkillContextBase::HandleUnitStunned>(hub, this);
}

void SkillContextBase::Expire()
{
    EventHub& hub = _context.GetEventHub();
    AttackOperationResolvedEvent::UnregisterListener<&SkillContextBase::HandleAttackResolved>(hub, this);
    UnitWillBeDestroyedEvent::UnregisterListener<&SkillContextBase::HandleUnitKilled>(hub, this);
    UnitStunnedEvent::UnregisterListener<&SkillContextBase::HandleUnitStunned>(hub, this);
    if (HasOutstandingLogic()) LetGo();
    _handle = {};
}

bool SkillContextBase::HasLogic(data::LogicEventTypes event) const
{
    const LogicSequence* steps = _skillData->EventSteps.Find(event);
    return steps && !steps->empty();
}

void SkillContextBase::RunEventLogic(data::LogicEventTypes event, const Trigger& trigger)
{
    if (!_handle.IsValid() || !HasLogic(event)) return;
    const Trigger before = std::exchange(_trigger, trigger);
    try
    {
        RunLogicSteps(*_skillData->EventSteps.Find(event), *this, _context);
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), "Exception in an ability script", Owner::Tag10,
                          {{"skillId", _skillData->ScriptSourceId}});
    }
    _trigger = before;
}

// Damage and healing

float SkillContextBase::ProcessSkillDamage(EntityHandle target, const CombatValue& value)
{
    return ProcessDamage(OnProcessSkillDamage, target, this, value);
}

float SkillContextBase::ProcessSkillHeal(EntityHandle target, const CombatValue& value)
{
    return ProcessHeal(OnProcessSkillHealing, target, this, value);
}

float SkillContextBase::ProcessDamage(data::LogicEventTypes event, EntityHandle target, const SkillContextBase* source,
                                      const CombatValue& value)
{
    if (!HasLogic(event)) return value.amount;
    const TagScope tags(_contextTags, value.contextTags);
    const auto damage = _values.Bind("processed_damage", value.amount);
    const auto skill =
        _values.Bind(SkillContextVariables::DamagingSkill, source ? source->_handle : SkillContextHandle());
    const auto attacked = _values.Bind(EntityContextVariables::AttackedEntity, target);
    const auto attacker =
        _values.Bind(EntityContextVariables::AttackingEntity, source ? source->_source : EntityHandle());
    RunEventLogic(event);
    return Max(0.0f, _values.GetFloatVar("processed_damage"));
}

float SkillContextBase::ProcessHeal(data::LogicEventTypes event, EntityHandle target, const SkillContextBase* source,
                                    const CombatValue& value)
{
    if (!HasLogic(event)) return value.amount;
    const TagScope tags(_contextTags, value.contextTags);
    const auto heal = _values.Bind("processed_heal", value.amount);
    const auto skill =
        _values.Bind(SkillContextVariables::HealingSkill, source ? source->_handle : SkillContextHandle());
    const auto healed = _values.Bind(EntityContextVariables::HealedEntity, target);
    const auto healer = _values.Bind(EntityContextVariables::HealingEntity, source ? source->_source : EntityHandle());
    RunEventLogic(event);
    return Max(0.0f, _values.GetFloatVar("processed_heal"));
}

// Battle events. A context that expires while an event fires still receives it.

void SkillContextBase::HandleAttackResolved(const AttackData& attack, float)
{
    if (attack.sourceContext == this) RunAttackLogic(OnSkillAttackedEntity, attack);
}

void SkillContextBase::RunAttackLogic(data::LogicEventTypes event, const AttackData& attack)
{
    if (!_handle.IsValid() || !HasLogic(event)) return;
    const TagScope tags(_contextTags, attack.contextTags);
    const auto skill = _values.Bind(SkillContextVariables::DamagingSkill,
                                    attack.sourceContext ? attack.sourceContext->_handle : SkillContextHandle());
    const auto attacked = _values.Bind(EntityContextVariables::AttackedEntity, attack.targetHandle);
    const auto attacker = _values.Bind(EntityContextVariables::AttackingEntity, attack.sourceHandle);
    RunEventLogic(event);
}

void SkillContextBase::HandleUnitKilled(EntityHandle unit, DestroyType type, SkillContextHandle killer)
{
    if (unit == _source) ExpireAffectors(&Affector::expireOnSourceDeath);
    if (type != DestroyType::KilledInCombat || !_handle.IsValid()) return;
    const SkillContextBase* killing = _context.GetSkillContextSystem().GetActiveContext(killer);
    if (!killing) return;
    const auto skill = _values.Bind(SkillContextVariables::DamagingSkill, killer);
    const auto killed = _values.Bind(EntityContextVariables::AttackedEntity, unit);
    {
        const auto attacker =
            _values.Bind(EntityContextVariables::AttackingEntity, killing->GetHostSkillSourceHandle());
        RunEventLogic(OnUnitKilled);
    }
    if (killing->GetHostSkillOwnerHandle() == _owner) RunEventLogic(OnOwnerKilledUnit);
    if (killing == this) RunEventLogic(OnSkillKilledUnit);
}

// Called when a stun begins, and when it ends.
void SkillContextBase::HandleUnitStunned(IUnit& unit, bool)
{
    if (unit.GetEntityHandle() == _owner) RunEventLogic(OnOwnerStunned);
}

// Projectiles and areas of the script. Its steps may go on for a moment after the context has expired.

bool SkillContextBase::CanSendMore()
{
    constexpr std::size_t most = 200; // real scripts stay below 20
    if (_projectiles.size() + _affectors.size() < most) return _handle.IsValid();
    if (!std::exchange(_isEndless, true))
        Logger::Error("A script sends out projectiles or areas without end", Owner::Tag10,
                      {{"skillId", _skillData->ScriptSourceId}});
    return false;
}

void SkillContextBase::AddProjectile(ProjectileHandle projectile)
{
    if (!CanSendMore()) return _context.GetProjSystem().DestroyProjectile(projectile);
    EventHub& hub = _context.GetEventHub();
    ProjectileImpactEvent::RegisterListener<&SkillContextBase::HandleProjectileImpact>(hub, this);
    ProjectileDestroyedEvent::RegisterListener<&SkillContextBase::HandleProjectileDestroyed>(hub, this);
    _projectiles.push_back(projectile);
}

void SkillContextBase::AddAffector(std::uint32_t affector, bool expireOnSkillEnd, bool expireOnSourceDeath)
{
    if (!CanSendMore()) return _context.GetAffectorSystem().Destroy(affector);
    EventHub& hub = _context.GetEventHub();
    AffectorTargetEnterEvent::RegisterListener<&SkillContextBase::HandleAffectorEnter>(hub, this);
    AffectorTargetIntervalEvent::RegisterListener<&SkillContextBase::HandleAffectorInterval>(hub, this);
    AffectorTargetExitEvent::RegisterListener<&SkillContextBase::HandleAffectorExit>(hub, this);
    AffectorExpireEvent::RegisterListener<&SkillContextBase::HandleAffectorExpired>(hub, this);
    if (expireOnSourceDeath) UnitWillBeDestroyedEvent::RegisterListener<&SkillContextBase::HandleUnitKilled>(hub, this);
    _affectors.push_back({affector, expireOnSkillEnd, expireOnSourceDeath});
}

// Ends the script's projectiles and areas, without notifying the script.
void SkillContextBase::LetGo()
{
    EventHub& hub = _context.GetEventHub();
    ProjectileImpactEvent::UnregisterListener<&SkillContextBase::HandleProjectileImpact>(hub, this);
    ProjectileDestroyedEvent::UnregisterListener<&SkillContextBase::HandleProjectileDestroyed>(hub, this);
    AffectorTargetEnterEvent::UnregisterListener<&SkillContextBase::HandleAffectorEnter>(hub, this);
    AffectorTargetIntervalEvent::UnregisterListener<&SkillContextBase::HandleAffectorInterval>(hub, this);
    AffectorTargetExitEvent::UnregisterListener<&SkillContextBase::HandleAffectorExit>(hub, this);
    AffectorExpireEvent::UnregisterListener<&SkillContextBase::HandleAffectorExpired>(hub, this);
    while (!_projectiles.empty())
    {
        const ProjectileHandle projectile = _projectiles.back();
        _projectiles.pop_back();
        _context.GetProjSystem().DestroyProjectile(projectile);
    }
    for (const Affector& affector : _affectors) _context.GetAffectorSystem().Destroy(affector.id);
    _affectors.clear();
}

void SkillContextBase::HandleProjectileImpact(ProjectileHandle handle, EntityHandle)
{
    if (std::erase(_projectiles, handle) == 0 || !HasLogic(OnProjectileImpact)) return;
    const SimulationProjectile* projectile = _context.GetProjSystem().TryGetProjectile(handle);
    if (!projectile) return;
    const auto target =
        _values.Bind(EntityContextVariables::ProjectileTargetEntity, projectile->GetTarget().entityHandle);
    RunEventLogic(OnProjectileImpact, {.projectile = projectile});
}

void SkillContextBase::HandleProjectileDestroyed(ProjectileHandle projectile, EntityHandle)
{
    std::erase(_projectiles, projectile);
}

void SkillContextBase::RunAffectorLogic(data::LogicEventTypes event, std::uint32_t affector, EntityHandle entity)
{
    if (std::ranges::find(_affectors, affector, &Affector::id) == _affectors.end()) return;
    const auto target = _values.Bind(EntityContextVariables::AffectorEntity, entity);
    RunEventLogic(event, {.affector = affector});
}

void SkillContextBase::HandleAffectorEnter(std::uint32_t affector, EntityHandle entity)
{
    RunAffectorLogic(OnAffectorEnter, affector, entity);
}

void SkillContextBase::HandleAffectorInterval(std::uint32_t affector, EntityHandle entity)
{
    RunAffectorLogic(OnAffectorInterval, affector, entity);
}

void SkillContextBase::HandleAffectorExit(std::uint32_t affector, EntityHandle entity)
{
    RunAffectorLogic(OnAffectorExit, affector, entity);
}

void SkillContextBase::HandleAffectorExpired(std::uint32_t affector)
{
    std::erase_if(_affectors, [&](const Affector& mine) { return mine.id == affector; });
}

// Ending an area fires exit events for the units inside, which may end other areas.
void SkillContextBase::ExpireAffectors(bool Affector::* which)
{
    for (;;)
    {
        const auto next = std::ranges::find(_affectors, true, which);
        if (next == _affectors.end()) return;
        (*next).*which = false;
        _context.GetAffectorSystem().Expire(next->id);
    }
}

std::optional<Vec3> SkillContextBase::GetProjectileHeading() const
{
    return _trigger.projectile ? std::optional(_trigger.projectile->GetHeading()) : std::nullopt;
}

Vec3 SkillContextBase::GetImpactDirection(const IEntity& target) const
{
    if (const auto heading = GetProjectileHeading()) return *heading;
    if (const auto center = _context.GetAffectorSystem().GetAffectorPos(_trigger.affector))
        return Normalized(target.GetPosition() - Vec3{center->x, 0, center->y});
    const IEntity* owner = _context.GetEntitySystem().GetActiveEntity(_owner);
    return owner ? Normalized(target.GetPosition() - owner->GetPosition()) : Vec3();
}

// Actions

static SkillContextTag GetTagOf(const ActionData& action)
{
    switch (action.ActionType)
    {
    case data::ActionTypes::BasicAttack: return SkillContextTag::ConsiderBasicAttack;
    case data::ActionTypes::Ability: return SkillContextTag::ConsiderAbility;
    case data::ActionTypes::Other: break;
    }
    return SkillContextTag::None;
}

void ActionContext::Start(const IAction& action, SkillContextHandle handle, TimeStreamHandle timeStream,
                          ActionExecutionParams::CritMode crit)
{
    _lockedTargets.clear();
    _inWindup = _isCrit = _isOver = false;
    SkillContextBase::Start(action, handle, timeStream, GetTagOf(action.GetActionData()));
    if (GetData().PhaseData.RequireTargetsThroughWindup)
        UnitDestroyedEvent::RegisterListener<&ActionContext::HandleUnitDestroyed>(_context.GetEventHub(), this);
    _isCrit = crit == ActionExecutionParams::CritMode::Natural ? RollCrit()
                                                               : crit == ActionExecutionParams::CritMode::ForcedCrit;
}

void ActionContext::Expire()
{
    UnitDestroyedEvent::UnregisterListener<&ActionContext::HandleUnitDestroyed>(_context.GetEventHub(), this);
    _context.GetTimeSystem().DestroyTimeStream(GetTimeStream());
    SkillContextBase::Expire();
}

bool ActionContext::RollCrit()
{
    IEntity* owner = _values.GetActiveEntityVar<IEntity>(EntityContextVariables::OwnerEntity);
    if (!owner) return false;
    float chance = owner->GetStats().GetCompositeValue(CompositeStatTypes::TotalCritChance);
    if (HasLogic(OnSkillCalculateCritChance))
    {
        const auto variable = _values.Bind("crit_chance", chance);
        RunEventLogic(OnSkillCalculateCritChance);
        chance = _values.GetFloatVar("crit_chance");
    }
    chance = _context.GetCombatManager().ProcessCritChanceValue(owner->GetEntityHandle(), chance);
    return chance > 0 && _context.GetRandomizer().Range(0.0f, 1.0f) <= chance;
}

void ActionContext::HandleTargetLock(const EntityHandles& targets)
{
    if (!GetData().AutoTargetsEntities()) return;
    for (const EntityHandle target : targets)
        if (_context.GetEntitySystem().IsInPlay(target)) _lockedTargets.push_back(target);
    RunForEachTarget(OnTargetLockPerCastTarget);
}

void ActionContext::HandleWindup()
{
    _inWindup = true;
    RunEventLogic(OnWindupStart);
}

void ActionContext::HandleCast()
{
    _inWindup = false;
    RunForEachTarget(OnCastPerCastTarget);
    RunEventLogic(OnCast);
}

// Ends the action only once, since the script's last steps may end it again.
void ActionContext::HandleEnd()
{
    if (std::exchange(_isOver, true)) return;
    RunEventLogic(OnEnd);
    ExpireAffectorsLinkedToSkill();
}

void ActionContext::RunForEachTarget(data::LogicEventTypes event)
{
    if (!HasLogic(event)) return;
    for (std::size_t i = 0; i < _lockedTargets.size(); i++)
    {
        if (!_context.GetEntitySystem().IsInPlay(_lockedTargets[i])) continue;
        const auto target = _values.Bind(EntityContextVariables::CastTargetEntity, _lockedTargets[i]);
        RunEventLogic(event);
    }
}

// An action that requires its targets through the windup is interrupted if too few of them are left.
void ActionContext::HandleUnitDestroyed(EntityHandle unit, DestroyType, SkillContextHandle)
{
    if (!GetHandle().IsValid() || _isOver || !_inWindup) return;
    if (std::ranges::find(_lockedTargets, unit) == _lockedTargets.end()) return;
    const auto left = std::ranges::count_if(_lockedTargets, [this](EntityHandle handle) {
        const IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
        return target && !target->IsDead();
    });
    if (left >= GetData().RequiredCastTargets) return;
    if (ISkill* skill = _context.GetSkillContextSystem().GetActiveSkill(GetHostSkillHandle()))
        static_cast<IAction*>(skill)->Interrupt();
}
} // namespace sim
