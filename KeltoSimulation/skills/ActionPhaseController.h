#pragma once
// Runs the phases of an action: preparation, maybe a wait for targets, windup, one or more casts, backswing.
//
//     phases.Start(context.GetHandle());            // then Update(dt) until the phase is Inactive again
//
// At each step, the battle's listeners are notified first, then the action's script. Either may end the execution.
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Handles.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include <functional>

namespace sim
{
class ActionContext;

class ActionPhaseController
{
  public:
    // All arguments must outlive the controller. `targets` is null for an action without targets.
    ActionPhaseController(ISimContext& context, EntityAction& host, TargetTracker* targets);

    void SetSpeedSource(std::function<float()> source) { _speed = std::move(source); } // a speed of 2: twice as fast

    void Start(SkillContextHandle context); // call this only while the phase is Inactive
    void Update(float dt);
    void Interrupt();

    ActionPhases GetPhase() const { return _phase; }
    float GetElapsedPhaseTime() const { return _elapsedTime - _phaseStart; }
    SkillContextHandle GetCurrentContext() const { return _curContext; }    // still set after a completed execution
    std::optional<Vec2> GetTargetLockPos() const { return _targetLockPos; } // empty until the action has a target

    // Returns the share of casts that are left, from 1 to 0, if the action shows it.
    std::optional<float> GetTimerPercent() const;

    // These are in seconds at normal speed.
    float GetBaseWindupDuration() const;
    float GetBaseExecutionDuration() const;

  private:
    void Reset(ActionPhases phase, SkillContextHandle context);
    float GetDuration(ActionPhases phase) const;
    float GetCastInterval() const;
    void ProcessTargeting();
    void ProcessPhases(float dt);
    void Advance();
    bool Cast(); // returns false if the cast has ended the execution
    void TellOfWindup();
    ActionContext* GetScript() const;

    ISimContext& _context;
    EntityAction& _host;
    TargetTracker* _targets;
    const ActionPhaseData& _phaseData;
    const bool _usesBuffering;
    const int _maxCastPoints;
    std::function<float()> _speed;

    int _execution = 0; // changes when an execution is interrupted
    SkillContextHandle _curContext;
    ActionPhases _phase = ActionPhases::Inactive;
    float _elapsedTime = 0;
    float _phaseStart = 0;
    int _resolvedCastPoints = 0;
    bool _targetingComplete = false;
    std::optional<Vec2> _targetLockPos; // where the first target stood
};
} // namespace sim
