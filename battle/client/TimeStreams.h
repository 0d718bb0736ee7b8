#pragma once
// By how much each time stream of the battle went on with the frame that is shown.
//
//     void Animation::OnTime(const DeltaTimeContainer& times) { Step(times.GetDeltaTime(_timeStream)); }
#include "KeltoRules/Handles.h"
#include <utility>
#include <vector>

namespace battle
{
class DeltaTimeContainer
{
  public:
    // Seconds; those of the main stream for one that has no pace of its own.
    float GetDeltaTime(sim::TimeStreamHandle stream) const;

    void Begin(float mainDelta);
    void Set(sim::TimeStreamHandle stream, float delta) { _altered.emplace_back(stream, delta); }

  private:
    float _mainDelta = 0;
    std::vector<std::pair<sim::TimeStreamHandle, float>> _altered; // hardly ever more than two
};
} // namespace battle
