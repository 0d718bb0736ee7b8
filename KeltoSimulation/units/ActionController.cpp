#include "KeltoSimulation/units/ActionController.h"
#include "KeltoGameDataTypes/Families.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
using data::ActionSlots, data::CreepAttackStyles;

ActionController::ActionController(ISimContext& context, IUnit& host) : _context(context), _host(host)
{
    UnitMorphStateChangedEvent::RegisterListener<&ActionController::HandleMorphStateChanged>(context.GetEventHub(),
                                                                                             this);
}

// Slots

void ActionController::RegisterAction(ActionSlots slot, std::unique_ptr<EntityAction> action)
{
    if (At(slot).action)
        return Logger::Error("Two actions of a unit have the same slot", Owner::Tag10,
                             {{"unit", _host.GetDataId()}, {"slot", data::EnumNameActionSlots(slot)}});
    _actions.push_back(action.get());
    At(slot).action = std::move(action);
    _isResting = false;
}

EntityAction* ActionController::GetCurrentlyAssignedAction(ActionSlots slot)
{
    return At(At(slot).morphedTo.value_or(slot)).action.get();
}

std::optional<ActionSlots> ActionController::ContainsAction(const IAction& action) const
{
    for (std::size_t i = 0; i < _slots.size(); i++)
    {
        if (_slots[i].action.get() != &action) continue;
        const auto own = static_cast<ActionSlots>(i);
        const auto morphed = std::ranges::find(_slots, std::optional(own), &Slot::morphedTo);
        return morphed == _slots.end() ? own : static_cast<ActionSlots>(morphed - _slots.begin());
    }
    return {};
}

void ActionController::HandleMorphStateChanged(IUnit& unit, const std::string& morphId)
{
    if (&unit != &_host) return;
    const auto* rows = _context.GetGameDataProvider().GetItem<SO_ActionMorphData>(_host.GetDataId());
    if (!rows) return;
    std::array<EntityAction*, std::tuple_size_v<decltype(_slots)>> before{};
    for (std::size_t i = 0; i < _slots.size(); i++) before[i] = GetCurrentlyAssignedAction(static_cast<ActionSlots>(i));
    for (Slot& slot : _slots) slot.morphedTo.reset();
    for (const data::ActionMorphDataT& row : *rows)
    {
        if (row.MorphId.Str() != morphId) continue;
        const IAction* own = At(row.ActionToMorph).action.get();
        EntityAction* special = At(row.SpecialAction).action.get();
        if (!own || !special) continue;
        At(row.ActionToMorph).morphedTo = row.SpecialAction;
        special->SetManaVal(static_cast<float>(own->GetCurMana()));
    }
    for (std::size_t i = 0; i < _slots.size(); i++)
    {
        const auto slot = static_cast<ActionSlots>(i);
        EntityAction* now = GetCurrentlyAssignedAction(slot);
        if (now != before[i]) ActionSlotChangedBindingEvent::Fire(_context.GetEventHub(), _host, slot, before[i], now);
    }
}

// The running action

void ActionController::UpdateActivity(float dt)
{
    if (!_isResting)
    {
        for (EntityAction* action : _actions) action->Update(dt);
        _isResting = std::ranges::all_of(_actions, &EntityAction::IsResting);
    }
    if (IsBusy()) return;
    auto next = std::exchange(_queued, {});
    if (!next && !_context.GetSimController().GetGameplayLevelData().SandboxMode())
        if (EntityAction* ready = GetNextReadyAction()) next = Request{ready, {}};
    if (next) Begin(*next->action, next->params);
}

void ActionController::Begin(EntityAction& action, const ActionExecutionParams& params)
{
    _currentAction = &action;
    _isResting = false;
    action.Execute(params);
}

EntityAction* ActionController::FindAction(ActionSlots slot)
{
    EntityAction* action = GetCurrentlyAssignedAction(slot);
    if (!action)
        Logger::Warning("Your forgot to add this action to the controller", Owner::Tag10, {},
                        ReportingMethod::LocalOnly);
    return action;
}

void ActionController::QueueAction(ActionSlots slot, const ActionExecutionParams& params)
{
    if (!IsBusy()) return ForceAction(slot, params);
    if (EntityAction* action = FindAction(slot)) _queued = Request{action, params};
}

// The last steps of an interrupted action can't begin another one, which would interrupt it again. But they may kill
// the unit, which then dies instead of beginning the requested action.
void ActionController::ForceAction(ActionSlots slot, const ActionExecutionParams& params)
{
    EntityAction* action = FindAction(slot);
    if (!action || (_host.IsDead() && slot != ActionSlots::Death)) return;
    if (_isInterrupting)
    {
        _fallsNext |= slot == ActionSlots::Death;
        return;
    }
    Interrupt();
    if (!IsBusy()) Begin(*action, params);
}

void ActionController::Interrupt()
{
    if (!IsBusy() || _isInterrupting) return;
    _isInterrupting = true;
    _currentAction->Interrupt();
    _isInterrupting = false;
    _currentAction = nullptr;
    _queued.reset();
    if (std::exchange(_fallsNext, false)) ForceAction(ActionSlots::Death, {.IgnoreReqs = true});
}

void ActionController::Reset()
{
    Interrupt();
    for (EntityAction* action : _actions) action->Reset();
}

EntityAction* ActionController::IfReady(ActionSlots slot)
{
    EntityAction* action = GetCurrentlyAssignedAction(slot);
    return action && action->ReadyWithTargets() ? action : nullptr;
}

bool ActionController::AnyActionHasTargets() const
{
    return std::ranges::any_of(_actions, [](const EntityAction* action) { return action->CurrentlyHasTargets(); });
}

std::optional<Vec2> ActionController::GetPreferredDirection() const
{
    return IsBusy() ? _currentAction->GetPreferredDirection() : std::nullopt;
}

int ActionController::GetPriority() const
{
    return IsBusy() ? _currentAction->GetPriority() : std::numeric_limits<int>::min();
}

// Heroes

EntityAction* HeroActionController::GetNextReadyAction()
{
    EntityAction* ability = GetCurrentlyAssignedAction(ActionSlots::CoreAbility);
    if (ability && ability->GetActionData().IsAutocast && ability->ReadyWithTargets()) return ability;
    return IfReady(ActionSlots::BasicAttack);
}

std::optional<Vec2> HeroActionController::GetPreferredDirection() const
{
    if (const auto direction = ActionController::GetPreferredDirection()) return direction;
    const IAction* attack = _host.GetActionControl().GetCurrentlyAssignedAction(ActionSlots::BasicAttack);
    const IUnit* target = attack ? attack->GetFirstTarget() : nullptr;
    if (!target) return {};
    const Vec3 way = target->GetPosition() - _host.GetPosition();
    return Vec2{way.x, way.z};
}

// Enemies

EnemyActionController::EnemyActionController(ISimContext& context, IUnit& host, CreepAttackStyles style)
    : ActionController(context, host), _attackStyle(style)
{
    if (style == CreepAttackStyles::HitThenRun)
        ActionCastEvent::RegisterListener<&EnemyActionController::HandleActionCast>(context.GetEventHub(), this);
}

void EnemyActionController::Reset()
{
    ActionController::Reset();
    _hasAttacked = false;
}

void EnemyActionController::HandleActionCast(SkillHandle skill, SkillContextHandle)
{
    const EntityAction* attack = GetCurrentlyAssignedAction(ActionSlots::BasicAttack);
    if (attack && _context.GetSkillContextSystem().GetActiveSkill(skill) == attack) _hasAttacked = true;
}

bool EnemyActionController::CanMove() const
{
    return !IsBusy() && !(_attackStyle == CreepAttackStyles::HoldIfTargetsPresent && AnyActionHasTargets());
}

EntityAction* EnemyActionController::GetNextReadyAction()
{
    if (_hasAttacked) return nullptr;
    if (_attackStyle == CreepAttackStyles::AttackIfBlocked &&
        !_context.GetCombatManager().CheckIsBlocked(_host.GetEntityHandle()))
        return nullptr;
    return IfReady(ActionSlots::BasicAttack);
}
} // namespace sim
