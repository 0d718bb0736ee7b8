#pragma once
// Holds the actions of a unit by slot, and chooses which one runs.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoSimulation/skills/ISkill.h"

namespace sim
{
class IActionController : public ITurningInput
{
  public:
    virtual ~IActionController() = default;

    virtual void UpdateActivity(float dt) = 0;
    virtual void Reset() = 0; // also resets the actions
    virtual void Interrupt() = 0;

    virtual bool CanMove() const = 0;
    virtual IAction* GetCurrentAction() = 0; // null if none is running

    // Returns the slot's own action, or the one that replaces it while the unit is morphed.
    virtual IAction* GetCurrentlyAssignedAction(data::ActionSlots slot) = 0;
    virtual std::optional<data::ActionSlots> ContainsAction(const IAction& action) const = 0;

    // QueueAction begins the action after the one that is running, ForceAction instead of it.
    virtual void QueueAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) = 0;
    virtual void ForceAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) = 0;
};
} // namespace sim
