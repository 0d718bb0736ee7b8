#pragma once
// The base class of heroes and enemies: how they enter play, act, die and leave it.
//
//     hero->SetInPlay({tile.GetPosition().x, tile.GetPosition().z});
//
// While a unit is in play, it has a time stream of its own; while it is alive, also two colliders. A unit that was
// killed or wiped leaves play when its death duration is over, one that was sold or got through in the next tick, any
// other at once.
#include "KeltoRules/EventHub.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/ActionController.h"
#include "KeltoSimulation/units/IUnit.h"
#include "KeltoSimulation/units/PassivesController.h"
#include "KeltoSimulation/units/TurningActivity.h"

namespace sim
{
// What the unit is built with, from the game data and its level or progress.
struct UnitTraits
{
    std::string dataId;
    data::ElementSystemTypes element{};
    data::AirGroundTypes airGroundType = data::AirGroundTypes::Grounded;
    float collisionRadius = 0.2f;
    float blockingRadius = 0.5f;
    float deathDuration = 1; // seconds
    BasicStats startingStats;
};

class Unit : public IUnit, public ITimeStreamSubscriber, public HubListener, private IStatOwner
{
  public:
    ~Unit() override;

    // Call this once, before the unit enters play.
    void SetActionControl(std::unique_ptr<ActionController> control);

    // Does nothing if the unit is already in play.
    void SetInPlay(Vec2 pos);
    TimeStreamHandle GetTimeStream() const { return _timeStream; }
    void ProcessTime(float dt) override;

    PassivesController& GetPassives() { return _passives; }

    bool IsStunned() const { return _statusEffects.IsStunned(); }
    virtual bool IsTryingToMove() const { return false; }
    float GetCurrentPercentHealth() const; // 0 to 1
    float GetCurrentMovementSpeed() const { return _stats.GetCompositeValue(CompositeStatTypes::TotalMoveSpeed); }

    // The actions that the unit has in these slots now.
    IAction* GetBasicAttack() { return _actionControl->GetCurrentlyAssignedAction(data::ActionSlots::BasicAttack); }
    IAction* GetCoreAbility() { return _actionControl->GetCurrentlyAssignedAction(data::ActionSlots::CoreAbility); }

    // Applies a permanent effect. An unknown effect is ignored.
    void ApplyStatus(std::string_view statusId, EntityHandle source, int stacks = 1);

    // These return the mana of the core ability; 0 without one.
    float GetCurrentMana();
    int GetMaxMana();
    float GetCurrentPercentMana();

    // clang-format off
    const std::string& GetDataId() const override { return _traits.dataId; }
    bool IsActionable() const override { return IsInPlay() && !_isDead && !IsStunned(); }
    StatContainer& GetStats() override { return _stats; }
    Vec3 GetPosition() const override;
    Quat GetRotation() const override;
    void Destroy(DestroyType type, SkillContextHandle killer = {}) override;
    void ApplyDamage(float amount, SkillContextHandle source = {}) override;
    void Heal(float amount) override;
    float GetCurrentHealth() const override { return IsInPlay() ? _health : -1; }
    float GetMaxHealth() const override { return IsInPlay() ? MaxHealth() : -1; }
    bool IsDead() const override { return _isDead; }
    StatusEffectManager& GetStatusEffects() override { return _statusEffects; }
    bool IsInvisible() const override { return HasCombatFlag(data::StatusCombatEffects::Invisible); }
    bool IsBlockable() const override { return false; }
    Collider2D* GetCollider() const override { return _collider; }
    void TryMovePos(Vec2 pos, bool force) override;
    Vec2 GetForward() const override { return _turning.GetCurForward(); }
    void TurnImmediate(Vec2 heading) override { _turning.TurnImmediate(heading); }
    float GetGoalDistance() const override { return std::numeric_limits<float>::max(); }
    Tile* GetTile() const override { return nullptr; }
    void SetOnTile(Tile*) override {}
    ActionController& GetActionControl() override { return *_actionControl; }
    // clang-format on

  protected:
    Unit(ISimContext& context, EntityType type, const HeroIdentity& hero, HostilityGroup team, UnitTraits traits);

    // Called at the end of SetInPlay, before UnitEnteredPlayEvent fires.
    virtual void EnterPlay() = 0;

    // Called before and after the action controller's turn in a tick.
    virtual void UpdateBeforeActions() {}
    virtual void UpdateMovement(float) {}
    virtual void ResetMovement() {}

    // Called when the level restarts. Afterwards, it is as if the unit had never been in play.
    virtual void HandleRestart();

    void SetHealth(float health);
    bool HasCombatFlag(data::StatusCombatEffects flag) const { return _statusEffects.CombatFlagActive(flag); }
    float MaxHealth() const { return _stats.GetCompositeValue(CompositeStatTypes::TotalHealth); }

    ISimContext& _context;
    TurningActivity _turning;

  private:
    void ResetActivities();
    void RemoveFromPlay();
    void LeaveGround();
    void EndTimeStream();
    void TakeDamage(float amount, SkillContextHandle source);
    void Regenerate(float dt);

    void HandleStunned(IUnit& unit, bool stunned);
    void OnCompositeStatChanged(CompositeStatTypes stat, float previous, float value) override;

    const UnitTraits _traits;
    StatContainer _stats{this};
    StatusEffectManager _statusEffects;
    std::unique_ptr<ActionController> _actionControl;
    PassivesController _passives{_context, *this};
    TimeStreamHandle _timeStream;

    Collider2D* _collider = nullptr;         // null unless the unit is alive and in play
    Collider2D* _blockingCollider = nullptr; // always at the position of _collider
    Vec3 _deathPos;

    float _health = 0;
    bool _isDead = false;
    float _deathTime = 0; // seconds since the unit died; not reset when it is sold or gets through
    std::optional<std::uint32_t> _leavesInFrame;
};
} // namespace sim
