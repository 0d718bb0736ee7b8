#pragma once
// The projectiles that fly from one entity to another. Listeners decide what happens when one arrives.
//
//     const ProjectileDefinition* arrow = projectiles.GetProjectileDefinition("projectile_arrow");
//     const ProjectileHandle flying = projectiles.LaunchProjectile(
//         {.definition = *arrow, .start = bow, .source = {archer}, .target = {goblin, marker, offset}});
//
// A projectile follows its target, or flies on to where the target left play. A projectile that has ended can be looked
// up until the next tick; its end may be reported more than once.
#include "KeltoRules/Events.h"
#include "KeltoRules/Projectile.h"
#include "KeltoRules/Stats.h"
#include "KeltoSimulation/entities/IEntity.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "ZorvikCore/Places.h"

namespace sim
{
// A point at an entity, where a projectile starts or ends. The client draws the projectile at the bone.
struct ProjectileEntityPosInfo
{
    EntityHandle entityHandle;
    data::EntityMarkers boneMarker{};
    Vec3 offset; // the simulation only uses the target's offset
};

struct ProjectileLaunchInfo
{
    const ProjectileDefinition& definition;
    Vec3 start;
    float delay = 0; // seconds
    TimeStreamHandle timeStream;
    ProjectileEntityPosInfo source;
    ProjectileEntityPosInfo target;
};

// A projectile in flight. After its end, the object is reused for another one, with new handles.
class SimulationProjectile final : public IEntity, public Projectile, public ITimeStreamSubscriber
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Projectile; }
    explicit SimulationProjectile(ISimContext& context) : IEntity(EntityType::Projectile), _context(context) {}

    void Launch(ProjectileHandle handle, const ProjectileLaunchInfo& info);
    void Reset();

    ProjectileHandle GetProjectileHandle() const { return _projHandle; }
    TimeStreamHandle GetTimeStream() const { return _timeStream; } // the one that was requested at launch
    const ProjectileEntityPosInfo& GetSource() const { return _source; }
    const ProjectileEntityPosInfo& GetTarget() const { return _target; }

    const std::string& GetDataId() const override { return GetDefinition().Id; }
    HostilityGroup GetTeam() const override; // its source's team; its stats are the source's too
    StatContainer& GetStats() override;
    Vec3 GetPosition() const override { return GetCurrentPosition(); }
    Quat GetRotation() const override { return Quat::LookRotation(GetHeading()); }

  private:
    void ProcessTime(float dt) override { Advance(dt); }
    std::optional<Vec3> GetEndPoint() const override;
    void HandleLaunch() override;
    void HandleImpact() override;
    void HandleEnd() override;

    ISimContext& _context;
    ProjectileHandle _projHandle;
    TimeStreamHandle _timeStream;
    ProjectileEntityPosInfo _source;
    ProjectileEntityPosInfo _target;
    StatContainer _noStats;
};

class SimulationProjectileSystem : public HubListener
{
  public:
    using Projectiles = PlaceMap<ProjectileHandle, SimulationProjectile*>;

    explicit SimulationProjectileSystem(ISimContext& context);

    const ProjectileDefinition* GetProjectileDefinition(std::string_view id) const
    {
        return _definitions.GetProjectileDefinition(id);
    }

    // Returns an unset handle and logs an error if there are far too many projectiles.
    ProjectileHandle LaunchProjectile(const ProjectileLaunchInfo& info);
    SimulationProjectile* TryGetProjectile(ProjectileHandle projectile) const;
    const Projectiles& GetActiveProjectiles() const { return _projectiles; } // also projectiles that ended in this tick

    void DestroyProjectile(ProjectileHandle projectile);
    void DestroyAllProjectiles();

  private:
    void RemoveEnded();

    ISimContext& _context;
    const ProjectileDefinitionLibrary _definitions;
    HandleIds<ProjectileHandle> _ids;
    Projectiles _projectiles;
    std::vector<std::unique_ptr<SimulationProjectile>> _all;
    std::vector<SimulationProjectile*> _unused;
    std::vector<SimulationProjectile*> _ended;
    bool _isEndless = false;
};
} // namespace sim
