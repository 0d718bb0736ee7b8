#pragma once
// All skills of a battle, and their scripts that run now: each in a context of its own.
//
//     if (SkillContextBase* killer = skills.GetActiveContext(handle)) credit = killer->GetHostSkillSourceHandle();
//
// What is told of a skill stays true when it is over.
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/skills/ISkill.h"

namespace sim
{
// What it counts as, also where a basic attack or an ability has led to another skill: a projectile's, for example.
enum class SkillContextTag
{
    None,
    ConsiderBasicAttack,
    ConsiderAbility
};

class SkillContextBase
{
  public:
    virtual ~SkillContextBase() = default;

    SkillContextHandle GetHandle() const;
    SkillHandle GetHostSkillHandle() const;
    const SkillData& GetHostSkillData() const;
    EntityHandle GetHostSkillOwnerHandle() const;
    EntityHandle GetHostSkillSourceHandle() const;
    virtual bool IsCrit() const = 0;
    SkillContextTag GetTag() const;
    bool SourceSkillCooldownReady() const; // also where there is no cooldown
    virtual bool IsOfAction() const { return false; }

    // What the skill's own script makes of a number; 0 or more.
    float ProcessSkillDamage(EntityHandle target, const CombatValue& value);
    float ProcessSkillHeal(EntityHandle target, const CombatValue& value);

    // Of the trait that the skill belongs to.
    virtual std::optional<float> TryGetHeroTraitFloatVariableValue(std::string_view) const { return {}; }

    // Runs the script's steps for an event, while the variable names the entity.
    void RunEventLogic(data::LogicEventTypes event);
    void PushEntityVar(data::EntityContextVariables variable, EntityHandle entity);
    void PopEntityVar(data::EntityContextVariables variable);
};

class SkillContextSystem
{
  public:
    explicit SkillContextSystem(ISimContext& context);

    SkillHandle RegisterSkill(ISkill& skill, EntityHandle host); // unset where it has no owner
    EntityHandle GetSkillOwner(SkillHandle skill) const;
    const SkillData& GetSkillData(SkillHandle skill) const;
    ISkill* GetActiveSkill(SkillHandle skill) const;

    SkillContextBase* GetActiveContext(SkillContextHandle context) const;

    // For the passive of a rune, which goes on until the battle ends.
    SkillContextBase* CreateRuneContext(SkillHandle owner);

    void SetChargeValue(SkillHandle skill, float value); // up to the maximum
    float GetChargeCount(SkillHandle skill) const;
    float GetMaxCharges(SkillHandle skill) const;
};
} // namespace sim
