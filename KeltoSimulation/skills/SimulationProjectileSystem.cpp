#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
void SimulationProjectile::Launch(ProjectileHandle handle, const ProjectileLaunchInfo& info)
{
    _projHandle = handle;
    _timeStream = info.timeStream;
    _source = info.source;
    _target = info.target;
    Prepare(info.definition, info.start, info.delay);
    _context.GetEntitySystem().SetEntityInPlay(*this);
    _context.GetTimeSystem().Subscribe(*this, _timeStream);
}

void SimulationProjectile::Reset()
{
    _context.GetTimeSystem().Unsubscribe(*this);
    _projHandle = {};
}

std::optional<Vec3> SimulationProjectile::GetEndPoint() const
{
    const auto position = _context.GetEntitySystem().GetEntityPos(_target.entityHandle);
    return position ? std::optional(*position + _target.offset) : std::nullopt;
}

HostilityGroup SimulationProjectile::GetTeam() const
{
    return _context.GetEntitySystem().GetEntityTeam(_source.entityHandle).value_or(HostilityGroup::Neutral);
}

StatContainer& SimulationProjectile::GetStats()
{
    StatContainer* stats = _context.GetEntitySystem().GetEntityStats(_source.entityHandle);
    return stats ? *stats : _noStats;
}

void SimulationProjectile::HandleLaunch()
{
    ProjectileSpawnEvent::Fire(_context.GetEventHub(), _projHandle, GetEntityHandle());
}

void SimulationProjectile::HandleImpact()
{
    ProjectileImpactEvent::Fire(_context.GetEventHub(), _projHandle, GetEntityHandle());
}

void SimulationProjectile::HandleEnd()
{
    ProjectileDestroyedEvent::Fire(_context.GetEventHub(), _projHandle, GetEntityHandle());
}

SimulationProjectileSystem::SimulationProjectileSystem(ISimContext& context)
    : _context(context), _definitions(context.GetGameDataProvider())
{
    PreSimTickEvent::RegisterListener<&SimulationProjectileSystem::RemoveEnded>(context.GetEventHub(), this);
}

ProjectileHandle SimulationProjectileSystem::LaunchProjectile(const ProjectileLaunchInfo& info)
{
    constexpr std::size_t most = 5000; // real battles stay below 500
    if (_projectiles.Count() >= most)
    {
        if (!std::exchange(_isEndless, true)) Logger::Error("Scripts launch projectiles without end", Owner::Tag10);
        return {};
    }
    if (_unused.empty()) _unused.push_back(_all.emplace_back(std::make_unique<SimulationProjectile>(_context)).get());
    SimulationProjectile& projectile = *_unused.back();
    _unused.pop_back();
    const ProjectileHandle handle = _ids.Next([this](ProjectileHandle used) { return TryGetProjectile(used); });
    projectile.Launch(handle, info);
    SimProjectileLaunchedEvent::Fire(_context.GetEventHub(), handle);
    _projectiles.Add(handle, &projectile);
    return handle;
}

SimulationProjectile* SimulationProjectileSystem::TryGetProjectile(ProjectileHandle handle) const
{
    SimulationProjectile* const* projectile = _projectiles.Find(handle);
    return projectile ? *projectile : nullptr;
}

void SimulationProjectileSystem::DestroyProjectile(ProjectileHandle handle)
{
    if (SimulationProjectile* projectile = TryGetProjectile(handle)) projectile->Destroy();
}

void SimulationProjectileSystem::DestroyAllProjectiles()
{
    std::vector<SimulationProjectile*> all;
    for (const auto& [handle, projectile] : _projectiles) all.push_back(projectile);
    for (SimulationProjectile* projectile : all) projectile->Destroy();
}

void SimulationProjectileSystem::RemoveEnded()
{
    _ended.clear();
    for (const auto& [handle, projectile] : _projectiles)
        if (!projectile->IsActive()) _ended.push_back(projectile);
    for (SimulationProjectile* projectile : _ended)
    {
        const ProjectileHandle handle = projectile->GetProjectileHandle();
        _context.GetEntitySystem().RemoveFromPlay(projectile->GetEntityHandle());
        ProjectileDestroyedEvent::Fire(_context.GetEventHub(), handle, projectile->GetEntityHandle());
        _projectiles.Remove(handle);
        projectile->Reset();
        _unused.push_back(projectile);
    }
}
} // namespace sim
