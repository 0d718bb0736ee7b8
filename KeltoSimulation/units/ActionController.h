#pragma once
// Chooses what a unit does: the running action, then the requested one, then any that is ready.
//
//     auto control = std::make_unique<HeroActionController>(context, hero);
//     control->RegisterAction(data::ActionSlots::BasicAttack, std::move(attack));
//     hero.SetActionControl(std::move(control));
//
// While a unit is morphed, its actions may be replaced by others. In a sandbox, units only begin actions on request.
#include "KeltoRules/Events.h"
#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoSimulation/units/IActionController.h"
#include <array>
#include <memory>

namespace sim
{
class ActionController : public IActionController, public HubListener
{
  public:
    ActionController(ISimContext& context, IUnit& host);

    // If the slot already has an action, it keeps that one.
    void RegisterAction(data::ActionSlots slot, std::unique_ptr<EntityAction> action);

    void UpdateActivity(float dt) final;
    void Reset() override;
    void Interrupt() final;
    bool CanMove() const override { return !IsBusy(); }
    EntityAction* GetCurrentAction() final { return IsBusy() ? _currentAction : nullptr; }
    EntityAction* GetCurrentlyAssignedAction(data::ActionSlots slot) final;
    std::optional<data::ActionSlots> ContainsAction(const IAction& action) const final;
    void QueueAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) final;
    void ForceAction(data::ActionSlots slot, const ActionExecutionParams& params = {}) final;

    std::optional<Vec2> GetPreferredDirection() const override;
    int GetPriority() const final;

  protected:
    virtual EntityAction* GetNextReadyAction() = 0;

    bool IsBusy() const { return _currentAction && _currentAction->IsActive(); }
    bool AnyActionHasTargets() const;
    EntityAction* IfReady(data::ActionSlots slot);

    ISimContext& _context;
    IUnit& _host;

  private:
    struct Slot
    {
        std::unique_ptr<EntityAction> action;
        std::optional<data::ActionSlots> morphedTo;
    };

    struct Request
    {
        EntityAction* action;
        ActionExecutionParams params;
    };

    Slot& At(data::ActionSlots slot) { return _slots.at(static_cast<std::size_t>(slot)); }
    EntityAction* FindAction(data::ActionSlots slot);
    void Begin(EntityAction& action, const ActionExecutionParams& params);
    void HandleMorphStateChanged(IUnit& unit, const std::string& morphId);

    std::array<Slot, 7> _slots;
    std::vector<EntityAction*> _actions; // in order of registration
    EntityAction* _currentAction = nullptr;
    std::optional<Request> _queued;
    bool _isResting = false; // fast path for the many units that just walk: no action needs updates until one begins
    bool _isInterrupting = false;
    bool _fallsNext = false;
};

// Begins a hero's ability if it is cast automatically, otherwise the basic attack.
class HeroActionController final : public ActionController
{
  public:
    using ActionController::ActionController;

    // An idle hero faces the first unit that it could attack.
    std::optional<Vec2> GetPreferredDirection() const override;

  private:
    EntityAction* GetNextReadyAction() override;
};

// Begins an enemy's basic attack when its attack style allows it.
class EnemyActionController final : public ActionController
{
  public:
    EnemyActionController(ISimContext& context, IUnit& host, data::CreepAttackStyles style);

    void Reset() override;
    bool CanMove() const override;

  private:
    EntityAction* GetNextReadyAction() override;
    void HandleActionCast(SkillHandle skill, SkillContextHandle context);

    const data::CreepAttackStyles _attackStyle;
    bool _hasAttacked = false; // since it entered play; only set if the style needs it
};
} // namespace sim
