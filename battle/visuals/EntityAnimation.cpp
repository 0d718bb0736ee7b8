#include "battle/visuals/EntityAnimation.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "engine/world/Chance.h"
#include <span>

namespace battle
{
using engine::NameHash;

// --- the animator

EntityAnimator2::EntityAnimator2(engine::Animator* animator) : _animator(animator)
{
    if (animator) animator->SetManual(true);
}

void EntityAnimator2::Update(float seconds)
{
    if (auto* animator = _animator.Get()) animator->Step(seconds * _animMorphSpeedMult);
}

void EntityAnimator2::PlayAnimation(NameHash state, float blendIn)
{
    auto* animator = _animator.Get();
    if (!animator || !animator->HasState(state, 0)) return;
    animator->CrossFade(state, blendIn, 0);
    animator->Step(0);
}

NameHash EntityAnimator2::GetActiveState() const
{
    auto* animator = _animator.Get();
    return animator ? animator->CurrentState() : NameHash();
}

void EntityAnimator2::SetBool(NameHash flag, bool isOn)
{
    if (auto* animator = _animator.Get()) animator->SetFlag(flag, isOn);
}

void EntityAnimator2::SetTrigger(NameHash trigger)
{
    if (auto* animator = _animator.Get()) animator->SetTrigger(trigger);
}

// --- activities

UnitAnimDriverData UnitAnimDriverData::Of(const frames::UnitViewActivityDataT& activity)
{
    return {frames::Convert(activity.ActivityState), frames::Convert(activity.ActionSlot),
            frames::Convert(activity.ActionPhase), activity.IsCrit};
}

bool UnitAnimDriverData::HasTransitioned(const UnitAnimDriverData& from, const UnitAnimDriverData& to)
{
    return from.viewState != to.viewState || from.actionSlot != to.actionSlot || from.actionPhase != to.actionPhase;
}

struct EntityAnimActionStateBinding
{
    sim::UnitViewActivityState viewState;
    data::ActionSlots slot;
    sim::ActionPhases phase;
    NameHash state;
    float blend; // seconds
    NameHash critState;
};

static constexpr EntityAnimActionStateBinding Rest(sim::UnitViewActivityState viewState, NameHash state, float blend)
{
    return {viewState, data::ActionSlots::Deploy, sim::ActionPhases::Inactive, state, blend, state};
}

static constexpr EntityAnimActionStateBinding Act(data::ActionSlots slot, sim::ActionPhases phase, NameHash state,
                                                  NameHash critState, float blend = 0.2f)
{
    return {sim::UnitViewActivityState::PerformingAction, slot, phase, state, blend, critState};
}

std::optional<BoundAnim> TryGetBoundAnim(const UnitAnimDriverData& activity, bool isHero)
{
    using enum data::ActionSlots;
    using enum sim::ActionPhases;
    using enum sim::UnitViewActivityState;
    static constexpr EntityAnimActionStateBinding heroes[] = {
        Rest(Idle, "battle_idle", 0.15f),
        Act(CoreAbility, Preperation, "ability_prep", "ability_prep"),
        Act(CoreAbility, Windup, "ability_execute", "ability_execute"),
    };
    static constexpr EntityAnimActionStateBinding enemies[] = {
        Rest(Idle, "idle", 0.15f),
        Rest(Stalling, "stall", 0),
        Rest(Moving, "run", 0.2f),
    };
    static constexpr EntityAnimActionStateBinding all[] = {
        Act(Deploy, Windup, "deploy", "deploy", 0),
        Act(Death, Preperation, "death", "death"),
        Act(BasicAttack, Windup, "attack", "crit"),
        Act(SpecialActionA, Preperation, "special_a_prep", "special_a_crit"),
        Act(SpecialActionA, Windup, "special_a_execute", "special_a_execute"),
        Act(SpecialActionB, Preperation, "special_b_prep", "special_b_crit"),
        Act(SpecialActionB, Windup, "special_b_execute", "special_b_execute"),
        Act(SpecialActionC, Preperation, "special_c_prep", "special_c_crit"),
        Act(SpecialActionC, Windup, "special_c_execute", "special_c_execute"),
    };
    const std::span<const EntityAnimActionStateBinding> own = isHero ? std::span(heroes) : std::span(enemies);
    for (const auto bindings : {own, std::span<const EntityAnimActionStateBinding>(all)})
        for (const auto& binding : bindings)
            if (binding.viewState == activity.viewState && binding.slot == activity.actionSlot &&
                binding.phase == activity.actionPhase)
                return BoundAnim{activity.isCrit ? binding.critState : binding.state, binding.blend};
    return std::nullopt;
}

void GameplayAnimDriver::Bind(bool isHero)
{
    _isHero = isHero;
    _curStateTarget.reset();
    _fidgets.Reset();
}

void GameplayAnimDriver::UpdateFrameData(const UnitAnimDriverData& state)
{
    const auto previous = std::exchange(_curStateTarget, state);
    if (!previous || UnitAnimDriverData::HasTransitioned(*previous, state)) NotifyStateChange(state);
}

void GameplayAnimDriver::NotifyStateChange(const UnitAnimDriverData& state)
{
    if (_isHero)
        _fidgets.NotifyStateChange(state);
    else
        _animator.SetBool("blocked", state.viewState != sim::UnitViewActivityState::Moving);
    _animator.SetBool("stunned", state.viewState == sim::UnitViewActivityState::Stunned);
    if (const auto bound = TryGetBoundAnim(state, _isHero)) _animator.PlayAnimation(bound->state, bound->blend);
}

void GameplayAnimDriver::Update(float seconds)
{
    if (_isHero) _fidgets.UpdateActivity(seconds);
    _animator.Update(seconds);
}

// --- fidgets

static constexpr NameHash barracksIdle("barracks_idle");
static constexpr NameHash fidgets[] = {"barracks_fidget", "barracks_fidget_2"}; // played in turn

void FidgetController::ResetFidgetTriggers()
{
    for (const NameHash fidget : fidgets) _animator.ResetTrigger(fidget);
}

void FidgetController::WaitForNext()
{
    _state = FidgetStates::WaitingForNextFidget;
    _timeSinceLastFidget = 0;
    _fidgetInterval = engine::Engine::Current()->Part<engine::Chance>().Between(3.0f, 6.0f);
}

void FidgetController::Reset()
{
    WaitForNext();
    ResetFidgetTriggers();
}

void FidgetController::UpdateActivity(float seconds)
{
    switch (_state)
    {
    case FidgetStates::WaitingForNextFidget:
        _timeSinceLastFidget += seconds;
        if (_timeSinceLastFidget <= _fidgetInterval || !_animator.IsInState(barracksIdle)) break;
        ResetFidgetTriggers();
        _animator.SetTrigger(fidgets[_fidgetMixupCounter++ % std::size(fidgets)]);
        _state = FidgetStates::FidgetTriggerSet;
        break;
    case FidgetStates::FidgetTriggerSet:
        if (std::ranges::find(fidgets, _animator.GetActiveState()) == std::end(fidgets)) break;
        ResetFidgetTriggers();
        _state = FidgetStates::FidgetActive;
        break;
    case FidgetStates::FidgetActive:
        if (_animator.IsInState(barracksIdle)) WaitForNext();
        break;
    }
}

void FidgetController::NotifyStateChange(const UnitAnimDriverData& state)
{
    if (state.viewState == sim::UnitViewActivityState::PerformingAction) ResetFidgetTriggers();
}
} // namespace battle
