#pragma once
// Writes into update frames which projectiles were launched in the tick, and how far each has flown.
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "SimUpdateDataTypes/Frames.h"

namespace sim
{
class ProjectileStateCollector : public HubListener
{
  public:
    explicit ProjectileStateCollector(ISimContext& context);

    void Collect(frames::SimUpdateFrameT& frame);

  private:
    void OnProjectileLaunched(ProjectileHandle projectile) { _launched.push_back(projectile); }

    ISimContext& _context;
    std::vector<ProjectileHandle> _launched; // since the last frame
};
} // namespace sim
