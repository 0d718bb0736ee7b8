#pragma once
// How units fight as long as they have no actions: each strikes the first foe in reach, as often as its attack speed
// lets it.
#include "KeltoSimulation/units/IActionController.h"

namespace sim
{
class StandInActions : public IActionController
{
  public:
    StandInActions(ISimContext& context, IUnit& unit) : _context(context), _unit(unit) {}

    void UpdateActivity(float dt) override;
    void Reset() override { _cooldown = 0; }
    void Interrupt() override {}
    bool CanMove() const override { return true; }

    IAction* GetCurrentAction() override { return nullptr; }
    IAction* GetCurrentlyAssignedAction(data::ActionSlots) override { return nullptr; }
    std::optional<data::ActionSlots> ContainsAction(const IAction&) const override { return {}; }
    void QueueAction(data::ActionSlots, const ActionExecutionParams&) override {}
    void ForceAction(data::ActionSlots, const ActionExecutionParams&) override {}

    std::optional<Vec2> GetPreferredDirection() const override { return {}; }
    int GetPriority() const override { return 0; }

  private:
    EntityHandle FindTarget() const;

    ISimContext& _context;
    IUnit& _unit;
    float _cooldown = 0; // seconds
};
} // namespace sim
