#include "KeltoSimulation/units/Unit.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/entities/EntitySystem.h"

namespace sim
{
static constexpr float minDeathDuration = 0.02f;

Unit::Unit(ISimContext& context, EntityType type, const HeroIdentity& hero, HostilityGroup team, UnitTraits traits)
    : IUnit(type, hero, team, traits.element, traits.airGroundType), _context(context), _traits(std::move(traits)),
      _statusEffects(*this, context)
{
    _stats.ResetStatsToStartingStats(_traits.startingStats);
    UnitStunnedEvent::RegisterListener<&Unit::HandleStunned>(context.GetEventHub(), this);
    LevelRestartedEvent::RegisterListener<&Unit::HandleRestart>(context.GetEventHub(), this);
}

Unit::~Unit()
{
    LeaveGround();
    EndTimeStream();
}

void Unit::SetActionControl(std::unique_ptr<ActionController> control)
{
    _actionControl = std::move(control);
    _turning.AddInput(*_actionControl);
}

// Entering and leaving play

void Unit::SetInPlay(Vec2 pos)
{
    if (IsInPlay()) return;
    _isDead = false;
    _leavesInFrame.reset();
    ResetActivities();
    _deathPos = {pos.x, 0, pos.y};
    _context.GetEntitySystem().SetEntityInPlay(*this);

    const auto walls = _traits.airGroundType == data::AirGroundTypes::Aerial ? KeltoPhysicsLayers::None
                                                                             : KeltoPhysicsLayers::LevelGeometry;
    PhysicsSystem& physics = _context.GetPhysicsSystem();
    _collider =
        physics.RegisterCircleCollider(pos, _traits.collisionRadius, KeltoPhysicsLayers::EntityTargeting, walls);
    _blockingCollider = physics.RegisterCircleCollider(pos, _traits.blockingRadius, KeltoPhysicsLayers::EntityBlocking,
                                                       KeltoPhysicsLayers::None);
    for (Collider2D* collider : {_collider, _blockingCollider}) collider->AssignOwner(this);
    _passives.StartInnate();

    _timeStream = _context.GetTimeSystem().GenerateTimeStream();
    _context.GetTimeSystem().Subscribe(*this, _timeStream);
    EnterPlay();
    UnitEnteredPlayEvent::Fire(_context.GetEventHub(), GetEntityHandle());
}

void Unit::ResetActivities()
{
    _actionControl->Reset();
    ResetMovement();
    _health = MaxHealth();
    _passives.Reset();
    _turning.Reset();
}

void Unit::ProcessTime(float dt)
{
    if (!IsInPlay()) return;
    if (_isDead)
    {
        _deathTime += dt;
        const bool isGone = _leavesInFrame && _context.GetTimeSystem().GetCurFrame() >= *_leavesInFrame;
        if (isGone || _deathTime > Max(minDeathDuration, _traits.deathDuration)) RemoveFromPlay();
        return;
    }
    UpdateBeforeActions();
    _actionControl->UpdateActivity(dt);
    UpdateMovement(dt);
    _statusEffects.UpdateActivity();
    Regenerate(dt);
    _passives.UpdateActivity(dt);
    _turning.UpdateActivity(dt);
}

void Unit::Destroy(DestroyType type, SkillContextHandle killer)
{
    if (!IsInPlay()) return;
    if (_collider) // if not, the unit is already dying
    {
        _deathPos = GetPosition();
        LeaveGround();
        UnitWillBeDestroyedEvent::Fire(_context.GetEventHub(), GetEntityHandle(), type, killer);
        _statusEffects.RemoveAllStatusEffects(false);
        _actionControl->Interrupt();
        _isDead = true;
        switch (type)
        {
        case DestroyType::KilledInCombat:
        case DestroyType::Wiped: _deathTime = 0; break;
        case DestroyType::Leaked:
        case DestroyType::Sold: _leavesInFrame = _context.GetTimeSystem().GetCurFrame() + 1; break;
        case DestroyType::Cleanup: break;
        }
        UnitDestroyedEvent::Fire(_context.GetEventHub(), GetEntityHandle(), type, killer);
        if (type == DestroyType::KilledInCombat)
            _actionControl->ForceAction(data::ActionSlots::Death, {.IgnoreReqs = true});
    }
    if (type == DestroyType::Cleanup) RemoveFromPlay();
}

void Unit::RemoveFromPlay()
{
    if (!IsInPlay()) return;
    ResetActivities();
    _context.GetEntitySystem().RemoveFromPlay(GetEntityHandle());
    EndTimeStream();
}

void Unit::LeaveGround()
{
    for (Collider2D** collider : {&_collider, &_blockingCollider})
        if (*collider) _context.GetPhysicsSystem().DisposeCollider(std::exchange(*collider, nullptr));
}

void Unit::EndTimeStream()
{
    if (!_timeStream.IsValid()) return;
    _context.GetTimeSystem().Unsubscribe(*this);
    _context.GetTimeSystem().DestroyTimeStream(std::exchange(_timeStream, {}));
}

void Unit::HandleRestart()
{
    _statusEffects.RemoveAllStatusEffects(true);
    _stats.ForgetVacancies();
    if (IsInPlay()) return;
    _deathTime = 0;
    _turning.Restart();
    LeaveGround();
    EndTimeStream();
}

// Position

Vec3 Unit::GetPosition() const
{
    if (!_collider) return _deathPos;
    const Vec2 pos = _collider->GetPos();
    return {pos.x, 0, pos.y};
}

Quat Unit::GetRotation() const
{
    const Vec2 forward = GetForward();
    return Quat::LookRotation({forward.x, 0, forward.y});
}

void Unit::TryMovePos(Vec2 pos, bool force)
{
    if (!_collider) return;
    if (force)
        _collider->SetPosIgnoringCollision(pos);
    else
        _collider->TryMoveToPos(pos);
    if (_collider) _blockingCollider->SetPosIgnoringCollision(_collider->GetPos());
}

// Health

void Unit::ApplyDamage(float amount, SkillContextHandle source)
{
    if (!_isDead && IsInPlay()) TakeDamage(amount, source);
}

// If health is 0 only because its maximum fell to 0, the unit lives on until the next hit.
void Unit::TakeDamage(float amount, SkillContextHandle source)
{
    if (!(amount > 0) || (_health <= 0 && !_collider)) return;
    SetHealth(_health - amount);
    if (_health <= 0) Destroy(DestroyType::KilledInCombat, source);
}

void Unit::Heal(float amount)
{
    SetHealth(_health + Max(0.0f, amount));
}

void Unit::SetHealth(float health)
{
    const float previous = std::exchange(_health, Max(0.0f, Min(health, MaxHealth())));
    UnitHealthChangedEvent::Fire(_context.GetEventHub(), GetEntityHandle(), previous);
}

void Unit::Regenerate(float dt)
{
    const float change = _stats.GetCompositeValue(CompositeStatTypes::TotalHealthChangePerSecond) * dt;
    if (change > 0) Heal(change);
    if (change < 0) TakeDamage(-change, {});
}

float Unit::GetCurrentPercentHealth() const
{
    return IsInPlay() && MaxHealth() > 0 ? _health / MaxHealth() : 0;
}

// When the maximum health changes, health keeps its share of the maximum.
void Unit::OnCompositeStatChanged(CompositeStatTypes stat, float previous, float value)
{
    if (stat == CompositeStatTypes::TotalHealth && previous > 0 && IsInPlay()) SetHealth(value / previous * _health);
}

// Status effects and actions

void Unit::ApplyStatus(std::string_view statusId, EntityHandle source, int stacks)
{
    if (statusId.empty()) return;
    const StatusEffectLibrary& library = _context.GetStatusEffectLibrary();
    if (!library.ContainsDefinition(statusId)) return;
    _statusEffects.ApplyStatusEffect(*library.GetStatusEffectDefinition(statusId), {.sourceEntity = source}, stacks,
                                     -1);
}

void Unit::HandleStunned(IUnit& unit, bool stunned)
{
    if (&unit == this && stunned) _actionControl->Interrupt();
}

float Unit::GetCurrentMana()
{
    const IAction* ability = GetCoreAbility();
    return ability ? static_cast<float>(ability->GetCurMana()) : 0;
}

int Unit::GetMaxMana()
{
    const IAction* ability = GetCoreAbility();
    return ability ? ability->GetManaReq() : 0;
}

float Unit::GetCurrentPercentMana()
{
    const IAction* ability = GetCoreAbility();
    return ability ? ability->ManaProgressPercent() : 0;
}
} // namespace sim
