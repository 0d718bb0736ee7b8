#pragma once
// Which way a unit looks, and how it turns: quickly at first, then ever slower.
//
//     _turning.AddInput(actions);                   // the input with the highest priority counts, and
//     _turning.AddInput(pathMover);                 // among equal ones the first
#include "KeltoSimulation/skills/ISkill.h"

namespace sim
{
class TurningActivity
{
  public:
    void AddInput(const ITurningInput& input) { _inputs.push_back(&input); }
    void SetDefaultFacing(Vec2 facing) { _defaultFacing = facing; } // used while no input wants a direction

    Vec2 GetCurForward() const { return _forward; }
    void TurnImmediate(Vec2 heading);
    void UpdateActivity(float dt);
    void Reset() { _forward = _defaultFacing.value_or(_forward); }

    // The unit looks as it did at first.
    void Restart()
    {
        _defaultFacing.reset();
        _forward = {1, 0};
    }

  private:
    std::optional<Vec2> GetWantedHeading() const;

    std::vector<const ITurningInput*> _inputs;
    std::optional<Vec2> _defaultFacing;
    Vec2 _forward{1, 0};

    // A turn that changed nothing. Most units walk straight on, and the same turn need not be computed again.
    struct
    {
        Vec2 heading, forward;
        float dt = 0;
    } _settled;
};
} // namespace sim
