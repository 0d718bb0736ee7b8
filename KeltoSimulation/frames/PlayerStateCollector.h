#pragma once
// Writes into update frames what has changed for the players since the last tick: health, deployment points, and how
// often they may request more enemies.
#include "KeltoSimulation/Forward.h"
#include "SimUpdateDataTypes/Frames.h"

namespace sim
{
class PlayerStateCollector
{
  public:
    explicit PlayerStateCollector(ISimContext& context) : _context(context) {}

    void Collect(frames::SimUpdateFrameT& frame);
    void SetAllDataAsDirty() { _known.clear(); }

  private:
    ISimContext& _context;
    std::vector<frames::PlayerFrameStateT> _known; // in the order of the players
};
} // namespace sim
