#pragma once
// Draws the projectiles of the simulation, and the deployment points that fly to their counter.
#include "KeltoRules/Projectile.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Object.h"

namespace battle
{
struct UpdateState;

class SimToClientProjectileDispatcher : public Object
{
  public:
    SimToClientProjectileDispatcher();

    void ProcessUpdate(const UpdateState& update);
    void RestartLevel(); // removes all projectiles

  private:
    struct Flying
    {
        sim::ProjectileHandle ofSim, ofClient;
        bool isReported = false; // whether this frame contains it
    };

    void Launch(const frames::ProjectileInitStateT& launched);
    void Move(const frames::ProjectileFrameStateT& state);
    void DestroyWhatHasEnded();
    Flying* Find(sim::ProjectileHandle Flying::* key, sim::ProjectileHandle wanted);

    void OnCurrencyProjectile(const frames::CurrencyProjectileEventDataT& data);
    void HandleClientProjectileImpact(sim::ProjectileHandle projectile);
    void HandleClientProjectileDestroyed(sim::ProjectileHandle projectile);

    std::vector<Flying> _flying;                // in launch order
    std::vector<sim::ProjectileHandle> _points; // on their way to the counter
    sim::ProjectileDefinition _pointsDefinition;
};
} // namespace battle
