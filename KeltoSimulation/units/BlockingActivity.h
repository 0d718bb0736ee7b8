#pragma once
// Makes a hero block enemies on the ground that come close, and release those that have moved away. It looks for them
// every 0.1 s, on the same ticks for all heroes.
#include "KeltoSimulation/Forward.h"

namespace sim
{
class BlockingActivity
{
  public:
    BlockingActivity(ISimContext& context, IUnit& host) : _context(context), _host(host) {}
    void UpdateActivity();
    void Restart(); // called when the battle restarts

  private:
    bool CanBlock(const IUnit& unit) const;

    ISimContext& _context;
    IUnit& _host;
    double _battleStart = 0; // as returned by ElapsedSimTime()
    int _lastLook = 0;       // the number of the interval of 0.1 s in which it last looked
};
} // namespace sim
