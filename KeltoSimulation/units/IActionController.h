#pragma once
// Holds the actions of a unit by slot and chooses which of them runs.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoSimulation/skills/ISkill.h"

namespace sim
{
class IActionController : public ITurningInput
{
  public:
    virtual ~IActionController() = default;

    virtual void UpdateActivity(float dt) = 0;
    virtual void Reset() = 0; // resets its actions too
    virtual void Interrupt() = 0;

    virtual bool CanMove() const = 0;
    virtual IAction* GetCurrentAction() = 0; // while it runs

    // The slot's own action, or the one that takes its place while the unit is morphed.
    virtual IAction* GetCurrentlyAssignedAction(data::ActionSlots slot) = 0;
    virtual std::optional<data::ActionSlots> ContainsAction(const IAction& action) const = 0;

    // QueueAction begins the action after the one that runs, ForceAction in place of it.
    virtual void QueueAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) = 0;
    virtual void ForceAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) = 0;
};
} // namespace sim
