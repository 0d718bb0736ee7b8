#pragma once
// One run of an ability script: one cast of an action, for example. Its steps run when their events come, and work with
// what the script's variables hold then.
//
//     const auto target = context.GetValues().Bind(data::EntityContextVariables::CastTargetEntity, goblin);
//     context.RunEventLogic(data::LogicEventTypes::OnCastPerCastTarget);
//
// Events nest: a step may kill somebody, and the same script answers that before the step is over. A context that has
// expired can be used until the next tick; it does nothing any more.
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

    // True for a skill without a cooldown.
    virtual bool SourceSkillCooldownReady() const { return true; }
    virtual void ResetSourceCooldown() {}

    // A variable of the trait that the skill belongs to.
    virtual std::optional<float> TryGetHeroTraitFloatVariableValue(std::string_view) const { return {}; }

    ScriptValues& GetValues() { return _values; }
    bool HasContextTags(data::ContextTagTypes tags) const
    {
        return tags == data::ContextTagTypes::None || tags == _contextTags;
    }

    // A step that fails is logged and ends the event.
    void RunEventLogic(data::LogicEventTypes event) { RunEventLogic(event, {}); }

    // Projectiles and areas keep the context alive, and its script hears of them.
    void AddProjectile(ProjectileHandle projectile);
    void AddAffector(std::uint32_t affector, bool expireOnSkillEnd, bool expireOnSourceDeath);

    // The heading of the projectile whose hit the script answers now.
    std::optional<Vec3> GetProjectileHeading() const;
    Vec3 GetImpactDirection(const IEntity& target) const; // of length 1, or zero

    // What the skill's own script makes of the damage or healing; 0 or more.
    float ProcessSkillDamage(EntityHandle target, const CombatValue& value);
    float ProcessSkillHeal(EntityHandle target, const CombatValue& value);

  protected:
    friend class SkillContextSystem;

    void Start(const ISkill& skill, SkillContextHandle handle, TimeStreamHandle timeStream, SkillContextTag tag);
    virtual void Expire();
    virtual bool ReadyToExpire() const = 0;

    bool HasLogic(data::LogicEventTypes event) const;
    void ExpireAffectorsLinkedToSkill() { ExpireAffectors(&Affector::expireOnSkillEnd); }

    // What the script makes of the damage or healing of `source`, if the script has logic for this event.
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

    // The projectile or area whose event the script answers now.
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
    data::ContextTagTypes _contextTags = data::ContextTagTypes::None; // of the attack or number that is worked on
    std::vector<ProjectileHandle> _projectiles;
    std::vector<Affector> _affectors;
    bool _isEndless = false; // the script has tried to send out more than it may
    Trigger _trigger;
    std::vector<SkillContextBase*>* _pool = nullptr; // where the context goes when it has expired
};

// One execution of an action. The action's phases tell it how far the execution has come.
class ActionContext final : public SkillContextBase
{
  public:
    using SkillContextBase::SkillContextBase;

    void HandleTargetLock(const EntityHandles& targets);
    void HandleWindup();
    void HandleCast(); // at each cast point
    void HandleEnd();  // completed or interrupted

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
