#pragma once
// Decides which way a unit faces, and turns it: quickly at first, then ever more slowly.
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

    // Makes the unit face its initial direction again.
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

    // Fast path: the last turn that changed nothing. Most units walk straight on, and needn't compute it again.
    struct
    {
        Vec2 heading, forward;
        float dt = 0;
    } _settled;
};
} // namespace sim
