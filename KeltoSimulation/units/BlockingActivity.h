#pragma once
// How a hero stops enemies on the ground that come close, and lets go of enemies that went away. He looks for them once
// in each 0.1 s of the battle, so all heroes do in the same ticks.
#include "KeltoSimulation/Forward.h"

namespace sim
{
class BlockingActivity
{
  public:
    BlockingActivity(ISimContext& context, IUnit& host) : _context(context), _host(host) {}
    void UpdateActivity();
    void Restart(); // with the battle

  private:
    bool CanBlock(const IUnit& unit) const;

    ISimContext& _context;
    IUnit& _host;
    double _battleStart = 0; // by ElapsedSimTime()
    int _lastLook = 0;       // in which 0.1 s of the battle
};
} // namespace sim
