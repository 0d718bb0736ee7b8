#pragma once
// Draws the projectiles of a battle: those of the simulation, and coins, whose flight only the client knows.
//
//     TargetingInfo target;                                                     // battle/client/Positions.h
//     const auto arrow = projectiles->LaunchProj(*projectiles->GetProjectileDef(id), bow, target, 0,
//                                                ClientProjectileParams::BuildFromSim(timeStream));
//     projectiles->SetFlightPercent(arrow, percent);                            // 1: the arrow arrives
//
// Coins fly by themselves, in the battle's time.
#include "KeltoRules/Handles.h"
#include "KeltoRules/Projectile.h"
#include "ZorvikCore/Event.h"

namespace sim
{
struct BattleEndData;
}

namespace battle
{
class TargetingInfo;

struct OnClientProjectileSpawn : Event<OnClientProjectileSpawn, sim::ProjectileHandle>
{
};

struct OnClientProjectileImpact : Event<OnClientProjectileImpact, sim::ProjectileHandle>
{
};

struct OnClientProjectileDestroyed : Event<OnClientProjectileDestroyed, sim::ProjectileHandle> // also after an impact
{
};

struct ClientProjectileParams
{
    bool isFromSimData = false;
    sim::TimeStreamHandle vfxUpdateHandle; // the time stream of the projectile's effects

    static ClientProjectileParams BuildFromSim(sim::TimeStreamHandle handle) { return {true, handle}; }
    static ClientProjectileParams BuildClient() { return {}; }
};

class ProjectileService : public Service
{
  public:
    ProjectileService();
    ~ProjectileService() override;

    const sim::ProjectileDefinition* GetProjectileDef(std::string_view id) const; // or null

    // The definition must outlive the projectile.
    sim::ProjectileHandle LaunchProj(const sim::ProjectileDefinition& definition, Vec3 source,
                                     const TargetingInfo& target, float delay, const ClientProjectileParams& params);

    // A projectile that has ended is ignored.
    void SetFlightPercent(sim::ProjectileHandle projectile, float percent);
    void DestroyProjectile(sim::ProjectileHandle projectile);
    void DestroyAllProjectiles();

    void OnDestroy() override;

  private:
    struct Flying;

    void OnTick(float seconds);
    void OnBattleEnd(const sim::BattleEndData&);
    void Recycle(std::size_t index);

    std::unique_ptr<Flying> _flying;
};
} // namespace battle
