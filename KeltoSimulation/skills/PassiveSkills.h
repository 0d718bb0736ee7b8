#pragma once
// Scripts that run by themselves: the passive skills of units, runes and projectiles. Each object is both the skill and
// its only context, and is created by the SkillContextSystem.
#include "KeltoSimulation/skills/CooldownTracker.h"
#include "KeltoSimulation/skills/SkillContext.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/time/Ticker.h"

namespace data
{
struct TraitsDataT;
}

namespace sim
{
class PassiveSkill : public SkillContextBase, public ISkill
{
  public:
    using SkillContextBase::SkillContextBase;

    // Advances the skill's interval and cooldown.
    void Advance(float dt);

    // clang-format off
    bool IsCrit() const override { return _isCrit; }
    bool SourceSkillCooldownReady() const override { return _cooldown.IsReady(); }
    void ResetSourceCooldown() override { _cooldown.Restart(); }
    bool IsActive() const override { return GetHandle().IsValid() && !ReadyToExpire(); }
    SkillHandle GetSkillHandle() const override { return GetHostSkillHandle(); }
    EntityHandle GetOwnerHandle() const override { return GetHostSkillOwnerHandle(); }
    EntityHandle GetSourceEntityHandle() const override { return GetHostSkillSourceHandle(); }
    const PassiveData& GetSkillData() const override { return static_cast<const PassiveData&>(GetHostSkillData()); }
    // clang-format on

  protected:
    friend class SkillContextSystem;

    // `from` is the skill that started this one, if any: this one then counts as the same attack or ability.
    void Start(SkillContextHandle handle, TimeStreamHandle timeStream, const SkillContextBase* from);
    void SetClocks(float interval, float cooldown); // seconds
    virtual void HandleInterval();

  private:
    bool _isCrit = false;
    Ticker _interval{0};
    CooldownTracker _cooldown{0};
};

// The passive skill of a unit: it runs while the unit is in play, or while the status effect that started it lasts.
class UnitPassiveSkillContext final : public PassiveSkill, private ICombatValueProcessor
{
  public:
    using PassiveSkill::PassiveSkill;

    void RunExpireLogic(); // runs the script's last steps

    std::optional<float> TryGetHeroTraitFloatVariableValue(std::string_view name) const override;

  private:
    friend class SkillContextSystem;

    void Start(SkillContextHandle handle, const StatusEffectApplication* effect, const data::TraitsDataT* trait);
    void Expire() override;
    bool ReadyToExpire() const override { return _isOver; }

    void RunOwnerActionLogic(data::LogicEventTypes event, data::ActionSlots slot, SkillHandle action);

    void HandleStatusEffectRefresh(IUnit& unit, StatusEffectApplication& effect);
    void HandleActionWindup(SkillHandle action, SkillContextHandle context);
    void HandleActionCast(SkillHandle action, SkillContextHandle context);
    void HandleUnitEnteredPlay(EntityHandle unit);
    void HandleAttackOpResolved(const AttackData& attack, float damage);
    void HandleHeroSummonStatusChanged(PlayerHero& hero, bool deployed, HeroSummonCause cause);

    float ProcessOutgoingDamage(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
    float ProcessIncomingDamage(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
    float ProcessOutgoingHeal(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
    float ProcessIncomingHeal(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
    int ProcessSellValue(int value) override;
    float ProcessCritChance(float chance) override;

    const StatusEffectDefinition* _hostStatusEffect = nullptr;
    const data::TraitsDataT* _trait = nullptr;
    bool _isOver = false;
};

// The passive skill of a rune: it runs until the rune starts another one.
class RuneTileSkillContext final : public PassiveSkill, private ICombatValueProcessor
{
  public:
    using PassiveSkill::PassiveSkill;

  private:
    friend class SkillContextSystem;

    void Start(SkillContextHandle handle);
    void Expire() override;
    bool ReadyToExpire() const override { return false; }
    void HandleInterval() override { RunEventLogic(data::LogicEventTypes::OnPassiveInterval); }

    float ProcessOutgoingDamage(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
    float ProcessOutgoingHeal(EntityHandle target, SkillContextBase* skill, const CombatValue& value) override;
};

// The passive skill of a projectile: it runs until the projectile has ended.
class ProjectileSkillContext final : public PassiveSkill, public ITimeStreamSubscriber
{
  public:
    using PassiveSkill::PassiveSkill;

  private:
    friend class SkillContextSystem;

    void Start(SkillContextHandle handle, SkillContextBase& from, ProjectileHandle projectile, bool copyVariables);
    void Expire() override;
    bool ReadyToExpire() const override;
    void ProcessTime(float dt) override { Advance(dt); }

    ProjectileHandle _projectile;
};
} // namespace sim
