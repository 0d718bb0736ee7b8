#include "KeltoSimulation/skills/ActionPhaseController.h"
#include "KeltoSimulation/skills/EntityAction.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
using enum ActionPhases;

ActionPhaseController::ActionPhaseController(ISimContext& context, EntityAction& host, TargetTracker* targets)
    : _context(context), _host(host), _targets(targets), _phaseData(host.GetActionData().PhaseData),
      _usesBuffering(_phaseData.UseTargetingBuffer && !host.GetActionData().IsAutocast),
      _maxCastPoints(std::max(1, _phaseData.CastPointCount))
{
}

void ActionPhaseController::Reset(ActionPhases phase, SkillContextHandle context)
{
    _curContext = context;
    _phase = phase;
    _elapsedTime = _phaseStart = 0;
    _resolvedCastPoints = 0;
    _targetingComplete = false;
    _targetLockPos.reset();
}

void ActionPhaseController::Start(SkillContextHandle context)
{
    Reset(Preperation, context);
    ActionPrepEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), context);
}

void ActionPhaseController::Interrupt()
{
    const int execution = ++_execution;
    if (_phase != Inactive)
    {
        ActionInterruptedEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext);
        if (ActionContext* script = GetScript()) script->HandleEnd();
    }
    if (execution != _execution) return; // a listener has interrupted the action again
    Reset(Inactive, {});
    if (_targets) _targets->CancelOverrideTargeting();
}

void ActionPhaseController::Update(float dt)
{
    if (_phase == Inactive) return;
    const int execution = _execution;
    if (!_targetingComplete) ProcessTargeting();
    if (execution == _execution) ProcessPhases(_speed ? dt * _speed() : dt);
}

void ActionPhaseController::ProcessTargeting()
{
    static const EntityHandles none;
    if (_targets && !_targets->MeetsTargetingRequirements()) return;
    _targetingComplete = true;
    const EntityHandles& targets = _targets ? _targets->GetAcquiredTargets() : none;
    if (const IUnit* target = _targets ? _targets->GetUnitTarget() : nullptr)
        _targetLockPos = Vec2{target->GetPosition().x, target->GetPosition().z};
    const int execution = _execution;
    ActionTargetingCompleteEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext, targets);
    if (ActionContext* script = GetScript(); script && execution == _execution) script->HandleTargetLock(targets);
    if (_targets && execution == _execution) _targets->CancelOverrideTargeting();
}

// Advances the phases. Time that is left over at the end of a phase counts towards the next one.
void ActionPhaseController::ProcessPhases(float dt)
{
    const int execution = _execution;
    _elapsedTime += dt;
    while (dt > 0)
    {
        const bool isWaitOver = _phase == TargetingBuffer && _targetingComplete;
        if (!isWaitOver) dt = GetElapsedPhaseTime() - GetDuration(_phase);
        if (dt < 0) return;
        _phaseStart = _elapsedTime - dt;
        Advance();
        if (_phase == Inactive || execution != _execution) return;
    }
}

void ActionPhaseController::Advance()
{
    const int execution = _execution;
    switch (_phase)
    {
    case Preperation:
        if (_usesBuffering && !_targetingComplete)
        {
            _phase = TargetingBuffer;
            return ActionBufferedEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext);
        }
        _phase = Windup;
        return TellOfWindup();
    case TargetingBuffer:
        if (!_targetingComplete) return Interrupt();
        TellOfWindup();
        if (execution == _execution) _phase = Windup;
        return;
    case Windup:
    case CastInterval:
        if (!Cast()) return;
        _phase = ++_resolvedCastPoints < _maxCastPoints ? CastInterval : Backswing;
        return;
    case Backswing:
        ActionCompletedEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext);
        if (ActionContext* script = GetScript(); script && execution == _execution) script->HandleEnd();
        if (execution == _execution) _phase = Inactive;
        return;
    case Inactive: return;
    }
}

void ActionPhaseController::TellOfWindup()
{
    const int execution = _execution;
    ActionWindupEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext);
    if (ActionContext* script = GetScript(); script && execution == _execution) script->HandleWindup();
}

bool ActionPhaseController::Cast()
{
    const int execution = _execution;
    _host.HandleCast();
    ActionCastEvent::Fire(_context.GetEventHub(), _host.GetSkillHandle(), _curContext);
    if (ActionContext* script = GetScript(); script && execution == _execution) script->HandleCast();
    return execution == _execution;
}

// Returns the script of the current execution; null once the level has restarted.
ActionContext* ActionPhaseController::GetScript() const
{
    return static_cast<ActionContext*>(_context.GetSkillContextSystem().GetActiveContext(_curContext));
}

// Durations

float ActionPhaseController::GetDuration(ActionPhases phase) const
{
    switch (phase)
    {
    case Preperation: return _usesBuffering ? _phaseData.PreperationDuration : 0;
    case TargetingBuffer:
        return _phaseData.MaximumBufferDuration > 0 ? _phaseData.MaximumBufferDuration
                                                    : std::numeric_limits<float>::max();
    case Windup: return _phaseData.WindupDuration;
    case CastInterval: return GetCastInterval();
    case Backswing: return _phaseData.BackswingDuration;
    case Inactive: break;
    }
    return 0;
}

// Returns the time from the latest cast to the next. The last interval of the list never counts.
float ActionPhaseController::GetCastInterval() const
{
    const auto casts = static_cast<std::size_t>(_resolvedCastPoints);
    return casts > 0 && casts < _phaseData.CastPointIntervals.size() ? _phaseData.CastPointIntervals[casts - 1] : 0;
}

float ActionPhaseController::GetBaseWindupDuration() const
{
    return GetDuration(Preperation) + GetDuration(Windup);
}

float ActionPhaseController::GetBaseExecutionDuration() const
{
    float duration = GetBaseWindupDuration() + GetDuration(Backswing);
    const auto intervals = std::min(_phaseData.CastPointIntervals.size(), static_cast<std::size_t>(_maxCastPoints - 1));
    for (std::size_t i = 0; i < intervals; i++) duration += _phaseData.CastPointIntervals[i];
    return duration;
}

std::optional<float> ActionPhaseController::GetTimerPercent() const
{
    if (!_phaseData.ShowCastDurationAsTimer || _phase != CastInterval) return {};
    const float interval = GetCastInterval();
    const float total = interval * static_cast<float>(_maxCastPoints);
    if (total <= 0) return 0;
    const float done = GetElapsedPhaseTime() + interval * static_cast<float>(_resolvedCastPoints);
    return 1 - Max(0.0f, Min(1.0f, done / total));
}
} // namespace sim
