#pragma once
// A skill is anything that runs an ability script. An action is a skill that a unit or gadget uses when it chooses to.
#include "KeltoRules/Handles.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include <optional>

namespace sim
{
// Base class of skills. The SkillContextSystem gives a skill its handle when it is registered.
class ISkill
{
  public:
    virtual bool IsActive() const = 0;
    virtual SkillHandle GetSkillHandle() const = 0;
    virtual EntityHandle GetOwnerHandle() const = 0;
    virtual EntityHandle GetSourceEntityHandle() const = 0; // the entity it acts for: an effect's source, for example
    virtual const SkillData& GetSkillData() const = 0;

  protected:
    ~ISkill() = default;
};

// Interface for anything that may want a unit to turn in some direction, such as its actions.
class ITurningInput
{
  public:
    virtual std::optional<Vec2> GetPreferredDirection() const = 0; // of any length
    virtual int GetPriority() const = 0;                           // the input with the highest priority wins

  protected:
    ~ITurningInput() = default;
};

struct ActionExecutionParams
{
    enum class CritMode
    {
        Natural,
        ForcedNoCrit,
        ForcedCrit
    };

    CritMode Crit = CritMode::Natural;
    bool IgnoreReqs = false;
    std::optional<EntityHandle> Target; // replaces the action's own choice
};

class IAction : public ISkill, public ITurningInput
{
  public:
    virtual ~IAction() = default;
    virtual const ActionData& GetActionData() const = 0;

    virtual void Interrupt() = 0;

    virtual bool ReadyWithTargets() const = 0;
    virtual bool CurrentlyHasTargets() const = 0;
    virtual IUnit* GetFirstTarget() const = 0;
    virtual ActionPhases GetPhase() const = 0;
    virtual SkillContextHandle GetCurrentContext() const = 0; // of the current execution, or of a completed one
    virtual std::optional<float> GetTimerPercent() const = 0; // the share of casts left, if the action shows it
    virtual float CooldownProgress() const = 0;               // 1: ready

    // For an action that uses no mana, these do nothing: it always has 0 mana, and needs 100.
    virtual void GiveMana(float amount) = 0;
    virtual void BurnMana(float amount) = 0;
    virtual void SetManaVal(float value) = 0;
    virtual void SetManaPercent(float percent) = 0;
    virtual void SetManaCapPercent(float percent) = 0;
    virtual int GetCurMana() const = 0;
    virtual int GetManaReq() const = 0;
    virtual float ManaProgressPercent() const = 0;
};
} // namespace sim
