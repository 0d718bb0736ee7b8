#pragma once
// One run of an ability script: one cast of an action, for example. Its steps run on their events, with the values that
// the script's variables have at that moment.
//
//     const auto target = context.GetValues().Bind(data::EntityContextVariables::CastTargetEntity, goblin);
//     context.RunEventLogic(data::LogicEventTypes::OnCastPerCastTarget);
//
// Events nest: a step may kill a unit, and the same script responds to that before the step is over. An expired context
// can be used until the next tick, but does nothing.
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/skills/ISkill.h"
#include "KeltoSimulation/skills/ScriptValues.h"

namespace sim
{
// What a skill counts as: a projectile's skill, for example, counts as the attack or ability that launched it.
enum class SkillContextTag
{
    None,
    ConsiderBasicAttack,
    ConsiderAbility
};

class SkillContextBase : public HubListener
{
  public:
    explicit SkillContextBase(ISimContext& context) : _context(context), _values(context) {}
    virtual ~SkillContextBase() = default;

    SkillContextHandle GetHandle() const { return _handle; } // unset once it has expired
    SkillHandle GetHostSkillHandle() const { return _hostSkill; }
    const SkillData& GetHostSkillData() const { return *_skillData; }
    EntityHandle GetHostSkillOwnerHandle() const { return _owner; }
    EntityHandle GetHostSkillSourceHandle() const { return _source; }
    TimeStreamHandle GetTimeStream() const { return _timeStream; }
    SkillContextTag GetTag() const { return _tag; }
    virtual bool IsCrit() const = 0;
    virtual bool IsOfAction() const { return false; }

    // The cooldown of a passive skill. That of an action always counts as ready here.
    virtual bool SourceSkillCooldownReady() const { return true; }
    virtual void ResetSourceCooldown() {}

    // Returns a variable of the trait that the skill belongs to.
    virtual std::optional<float> TryGetHeroTraitFloatVariableValue(std::string_view) const { return {}; }

    ScriptValues& GetValues() { return _values; }
    bool HasContextTags(data::ContextTagTypes tags) const
    {
        return tags == data::ContextTagTypes::None || tags == _contextTags;
    }

    // Runs the script's steps for an event. A step that fails is logged and ends the event.
    void RunEventLogic(data::LogicEventTypes event) { RunEventLogic(event, {}); }

    // Projectiles and areas keep the context alive, and the script receives their events.
    void AddProjectile(ProjectileHandle projectile);
    void AddAffector(std::uint32_t affector, bool expireOnSkillEnd, bool expireOnSourceDeath);

    // Returns the heading of the projectile whose impact the script is handling.
    std::optional<Vec3> GetProjectileHeading() const;
    Vec3 GetImpactDirection(const IEntity& target) const; // of length 1, or zero

    // Return the damage or healing, which the skill's own script may change, but not to less than 0.
    float ProcessSkillDamage(EntityHandle target, const CombatValue& value);
    float ProcessSkillHeal(EntityHandle target, const CombatValue& value);

  protected:
    friend class SkillContextSystem;

    void Start(const ISkill& skill, SkillContextHandle handle, TimeStreamHandle timeStream, SkillContextTag tag);
    virtual void Expire();
    virtual bool ReadyToExpire() const = 0;

    bool HasLogic(data::LogicEventTypes event) const;
    void ExpireAffectorsLinkedToSkill() { ExpireAffectors(&Affector::expireOnSkillEnd); }

    // Return the damage or healing of `source`, changed by the script if it has steps for this event.
    float ProcessDamage(data::LogicEventTypes event, EntityHandle target, const SkillContextBase* source,
                        const CombatValue& value);
    float ProcessHeal(data::LogicEventTypes event, EntityHandle target, const SkillContextBase* source,
                      const CombatValue& value);
    void RunAttackLogic(data::LogicEventTypes event, const AttackData& attack);

    ISimContext& _context;
    ScriptValues _values;

  private:
    struct Affector
    {
        std::uint32_t id;
        bool expireOnSkillEnd;
        bool expireOnSourceDeath;
    };

    // The projectile or area whose event the script is handling.
    struct Trigger
    {
        const SimulationProjectile* projectile = nullptr;
        std::uint32_t affector = 0;
    };

    void RunEventLogic(data::LogicEventTypes event, const Trigger& trigger);
    bool HasOutstandingLogic() const { return !_projectiles.empty() || !_affectors.empty(); }
    bool CanSendMore();
    void LetGo();
    void ExpireAffectors(bool Affector::* which);
    void RunAffectorLogic(data::LogicEventTypes event, std::uint32_t affector, EntityHandle entity);

    void HandleProjectileImpact(ProjectileHandle projectile, EntityHandle entity);
    void HandleProjectileDestroyed(ProjectileHandle projectile, EntityHandle entity);
    void HandleAffectorEnter(std::uint32_t affector, EntityHandle entity);
    void HandleAffectorInterval(std::uint32_t affector, EntityHandle entity);
    void HandleAffectorExit(std::uint32_t affector, EntityHandle entity);
    void HandleAffectorExpired(std::uint32_t affector);
    void HandleAttackResolved(const AttackData& attack, float damage);
    void HandleUnitKilled(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void HandleUnitStunned(IUnit& unit, bool stunned);

    SkillContextHandle _handle;
    SkillHandle _hostSkill;
    const SkillData* _skillData = nullptr;
    EntityHandle _owner;
    EntityHandle _source;
    TimeStreamHandle _timeStream;
    SkillContextTag _tag = SkillContextTag::None;
    data::ContextTagTypes _contextTags = data::ContextTagTypes::None; // of the attack or heal being processed
    std::vector<ProjectileHandle> _projectiles;
    std::vector<Affector> _affectors;
    bool _isEndless = false; // the script has reached the limit of projectiles and areas
    Trigger _trigger;
    std::vector<SkillContextBase*>* _pool = nullptr; // the pool to which the context returns after it has expired
};

// One execution of an action. The action's phases report their progress to it.
class ActionContext final : public SkillContextBase
{
  public:
    using SkillContextBase::SkillContextBase;

    void HandleTargetLock(const EntityHandles& targets);
    void HandleWindup();
    void HandleCast(); // called at each cast point
    void HandleEnd();  // called when the action is completed or interrupted

    bool IsCrit() const override { return _isCrit; }
    bool IsOfAction() const override { return true; }

  private:
    friend class SkillContextSystem;

    void Start(const IAction& action, SkillContextHandle handle, TimeStreamHandle timeStream,
               ActionExecutionParams::CritMode crit);
    void Expire() override;
    bool ReadyToExpire() const override { return _isOver; }

    bool RollCrit();
    void RunForEachTarget(data::LogicEventTypes event);
    void HandleUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);

    const ActionData& GetData() const { return static_cast<const ActionData&>(GetHostSkillData()); }

    EntityHandles _lockedTargets;
    bool _inWindup = false; // until the first cast
    bool _isCrit = false;
    bool _isOver = false;
};
} // namespace sim
