#pragma once
// The course of an action's execution: preparation, maybe a wait for targets, windup, one cast or several, backswing.
//
//     phases.Start(context.GetHandle());            // then Update(dt) until the phase is Inactive again
//
// At each step the battle hears of it, and after that the action's script. Whoever hears may end the execution.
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
    // All must outlive it. The targets may be absent.
    ActionPhaseController(ISimContext& context, EntityAction& host, TargetTracker* targets);

    void SetSpeedSource(std::function<float()> source) { _speed = std::move(source); } // 2: twice as fast

    void Start(SkillContextHandle context); // only while it is inactive
    void Update(float dt);
    void Interrupt();

    ActionPhases GetPhase() const { return _phase; }
    float GetElapsedPhaseTime() const { return _elapsedTime - _phaseStart; }
    SkillContextHandle GetCurrentContext() const { return _curContext; } // still set when it has completed
    std::optional<Vec2> GetTargetLockPos() const;                        // once it has its targets

    // What is left of the casts, from 1 to 0, where that is shown.
    std::optional<float> GetTimerPercent() const;

    // Seconds at normal speed.
    float GetBaseWindupDuration() const;
    float GetBaseExecutionDuration() const;

  private:
    float GetDuration(ActionPhases phase) const;
    float GetCastInterval() const;
    void ProcessTargeting();
    void ProcessPhases(float dt);
    void Advance();
    bool Cast(); // false when that has ended the execution
    void TellOfWindup();
    ActionContext* GetScript() const;

    ISimContext& _context;
    EntityAction& _host;
    TargetTracker* _targets;
    const ActionPhaseData& _phaseData;
    const bool _usesBuffering;
    const int _maxCastPoints;
    std::function<float()> _speed;

    int _execution = 0; // changes when one is interrupted
    SkillContextHandle _curContext;
    ActionPhases _phase = ActionPhases::Inactive;
    float _elapsedTime = 0;
    float _phaseStart = 0;
    int _resolvedCastPoints = 0;
    bool _targetingComplete = false;
    Vec2 _targetLockPos;
};
} // namespace sim
