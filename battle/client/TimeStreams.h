#pragma once
// How far each time stream of the battle has advanced with the frame being shown.
//
//     void Animation::OnTime(const DeltaTimeContainer& times) { Step(times.GetDeltaTime(_timeStream)); }
#include "SimUpdateDataTypes/records_generated.h"

namespace battle
{
struct UpdateState;

class DeltaTimeContainer
{
  public:
    // In seconds. A stream without a pace of its own follows the main stream.
    float GetDeltaTime(sim::TimeStreamHandle stream) const;

  private:
    friend class TimeStreamNotifier;
    float _mainDelta = 0;
    std::vector<std::pair<sim::TimeStreamHandle, float>> _altered; // rarely more than two
};

// Notifies listeners of how time advances.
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
    frames::Items<frames::TimeStreamInfoT> _altered; // as in the previous frame
    DeltaTimeContainer _deltas;
};
} // namespace battle
