#pragma once
// By how much each time stream of the battle went on with the frame that is shown.
//
//     void Animation::OnTime(const DeltaTimeContainer& times) { Step(times.GetDeltaTime(_timeStream)); }
#include "SimUpdateDataTypes/records_generated.h"

namespace battle
{
struct UpdateState;

class DeltaTimeContainer
{
  public:
    // In seconds. A stream without a pace of its own goes with the main stream.
    float GetDeltaTime(sim::TimeStreamHandle stream) const;

  private:
    friend class TimeStreamNotifier;
    float _mainDelta = 0;
    std::vector<std::pair<sim::TimeStreamHandle, float>> _altered; // hardly ever more than two
};

// Tells everybody how time goes on.
class TimeStreamNotifier
{
  public:
    void ProcessUpdate(const UpdateState& update);

    float GetMainSimElapsedTime() const { return _main; } // seconds
    float GetElapsedTimeAtCombatStart() const { return _atCombatStart; }

  private:
    void Advance(const UpdateState& update);

    float _main = 0, _atCombatStart = 0;
    bool _isSlowMo = false;
    frames::Items<frames::TimeStreamInfoT> _altered; // as they were in the frame before
    DeltaTimeContainer _deltas;
};
} // namespace battle
