#pragma once
// Skills: all that runs an ability script; and actions, the skills that a unit or gadget uses when it chooses to.
#include "KeltoRules/Handles.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include <optional>

namespace sim
{
// A skill. The SkillContextSystem gives it its handle when it is registered.
class ISkill
{
  public:
    virtual bool IsActive() const = 0;
    virtual SkillHandle GetSkillHandle() const = 0;
    virtual EntityHandle GetOwnerHandle() const = 0;
    virtual EntityHandle GetSourceEntityHandle() const = 0; // for whom it acts: who gave a status effect, for example
    virtual const SkillData& GetSkillData() const = 0;

  protected:
    ~ISkill() = default;
};

// Where a unit may want to look.
class ITurningInput
{
  public:
    virtual std::optional<Vec2> GetPreferredDirection() const = 0; // of any length
    virtual int GetPriority() const = 0;                           // the highest counts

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
    std::optional<EntityHandle> Target; // in place of the action's own choice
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
    virtual SkillContextHandle GetCurrentContext() const = 0; // of the execution that runs or was the last
    virtual std::optional<float> GetTimerPercent() const = 0; // the rest of its casts, if the action shows it
    virtual float CooldownProgress() const = 0;               // 1: ready

    // An action that uses no mana has none, and needs 100.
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
