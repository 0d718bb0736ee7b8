#pragma once
// How a hero stops enemies on the ground who come close, and lets go of those who went away. It looks every 0.1 s.
#include "KeltoSimulation/Forward.h"

namespace sim
{
class BlockingActivity
{
  public:
    BlockingActivity(ISimContext& context, IUnit& host);
    void UpdateActivity();

  private:
    bool CanBlock(const IUnit& unit) const;

    ISimContext& _context;
    IUnit& _host;
    const float _initTime;
    int _blockTick = 0;
};
} // namespace sim
