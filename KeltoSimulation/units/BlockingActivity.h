#pragma once
// How a hero stops enemies on the ground that come close, and lets go of enemies that went away. He looks for them at
// once and then every 0.1 s.
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/time/Ticker.h"

namespace sim
{
class BlockingActivity
{
  public:
    BlockingActivity(ISimContext& context, IUnit& host) : _context(context), _host(host) {}
    void UpdateActivity(float dt);
    void Reset()
    {
        _ticker.Reset();
        _hasLooked = false;
    }

  private:
    bool CanBlock(const IUnit& unit) const;

    ISimContext& _context;
    IUnit& _host;
    Ticker _ticker{0.1f}; // counts by itself: the battle's time rounds differently after a restart
    bool _hasLooked = false;
};
} // namespace sim
