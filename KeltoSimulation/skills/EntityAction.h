#pragma once
// An action that a unit or gadget can repeat, such as its basic attack, its ability, its deployment or its death.
//
//     EntityAction attack(context, unit, *context.GetSkillDefs().GetActionData("goblin_attack"));
//     attack.Update(dt);
//     if (attack.ReadyWithTargets()) attack.Execute();
//
// It is registered as a skill each time its entity enters play. Each execution has a time stream and a script context.
#include "KeltoSimulation/skills/ActionPhaseController.h"
#include "KeltoSimulation/skills/CooldownTracker.h"
#include "KeltoSimulation/skills/ISkill.h"
#include "KeltoSimulation/skills/ManaCollector.h"
#include "KeltoSimulation/targeting/Targeting.h"

namespace sim
{
class EntityAction final : public IAction, public HubListener
{
  public:
    // All arguments must outlive the action; the data must last as long as the battle.
    EntityAction(ISimContext& context, IEntity& entity, const ActionData& data);
    ~EntityAction() override;

    void SetCustomCooldownFunc(std::function<float()> cooldown) { _cooldown.SetSource(std::move(cooldown)); }
    void SetAsCamSequenceTrigger() { _isCamSequenceTrigger = true; } // only for heroes
    ActionPhaseController& GetPhaseController() { return _phases; }
    void HandleCast() { _cooldown.Restart(); }

    void Update(float dt);
    void Execute(const ActionExecutionParams& params = {}); // does nothing unless it is ready or IgnoreReqs is set
    void Interrupt() override { _phases.Interrupt(); }
    void Reset();

    // Returns whether the action is idle: until it is executed, Update has nothing to do.
    bool IsResting() const { return !IsActive() && !_mana && _cooldownWasReady && _cooldown.IsLongOver(); }

    bool ReadyWithTargets() const override;
    bool CurrentlyHasTargets() const override { return _targets && _targets->MeetsTargetingRequirements(); }
    IUnit* GetFirstTarget() const override { return CurrentlyHasTargets() ? _targets->GetUnitTarget() : nullptr; }

    // clang-format off
    bool IsActive() const override { return _phases.GetPhase() != ActionPhases::Inactive; }
    SkillHandle GetSkillHandle() const override { return _skillHandle; }
    EntityHandle GetOwnerHandle() const override { return _ownerHandle; }
    EntityHandle GetSourceEntityHandle() const override { return _ownerHandle; }
    const SkillData& GetSkillData() const override { return _actionData; }
    const ActionData& GetActionData() const override { return _actionData; }
    ActionPhases GetPhase() const override { return _phases.GetPhase(); }
    SkillContextHandle GetCurrentContext() const override { return _phases.GetCurrentContext(); }
    std::optional<float> GetTimerPercent() const override { return _phases.GetTimerPercent(); }
    float CooldownProgress() const override { return _cooldown.GetProgress(); }

    std::optional<Vec2> GetPreferredDirection() const override;
    int GetPriority() const override { return 1; }

    void GiveMana(float amount) override { if (_mana) _mana->AddMana(amount); }
    void BurnMana(float amount) override { if (_mana) _mana->BurnMana(amount); }
    void SetManaVal(float value) override { if (_mana) _mana->ForceManaVal(value); }
    void SetManaPercent(float percent) override { if (_mana) _mana->ForceManaPercent(percent); }
    void SetManaCapPercent(float percent) override { if (_mana) _mana->ForceManaCapPercent(percent); }
    int GetCurMana() const override { return _mana ? _mana->GetCurMana() : 0; }
    int GetManaReq() const override { return _mana ? _mana->GetManaReq() : 100; }
    float ManaProgressPercent() const override { return _mana ? _mana->GetPercentMana() : 0; }
    // clang-format on

  private:
    void TryLaunchCamSequence(SkillContextHandle context, TimeStreamHandle timeStream);
    void HandleEntityEnterPlay(EntityHandle entity);
    void HandleRestart() { _cooldown.SetReady(); }

    ISimContext& _context;
    IEntity& _entity;
    const ActionData& _actionData;
    SkillHandle _skillHandle; // unset until the entity first enters play
    EntityHandle _ownerHandle;
    std::unique_ptr<ManaCollector> _mana;    // null if the action uses no mana
    std::unique_ptr<TargetTracker> _targets; // null if the action needs no targets
    CooldownTracker _cooldown{0};            // set when the entity enters play, as it may depend on the hero's progress
    ActionPhaseController _phases;
    bool _cooldownWasReady = false;
    bool _isCamSequenceTrigger = false;
};
} // namespace sim
