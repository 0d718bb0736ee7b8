#pragma once
// Whatever flies from one to another.
#include "KeltoSimulation/Forward.h"

namespace sim
{
class SimulationProjectileSystem
{
  public:
    explicit SimulationProjectileSystem(ISimContext& context);

    void DestroyAllProjectiles();
};
} // namespace sim
