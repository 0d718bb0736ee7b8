#include "KeltoSimulation/frames/ProjectileStateCollector.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/frames/Collecting.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "SimUpdateDataTypes/EnumConversion.h"

namespace sim
{
ProjectileStateCollector::ProjectileStateCollector(ISimContext& context) : _context(context)
{
    using Self = ProjectileStateCollector;
    SimProjectileLaunchedEvent::RegisterListener<&Self::OnProjectileLaunched>(context.GetEventHub(), this);
}

static frames::ProjEntityPosBindingT ToRecord(const ProjectileEntityPosInfo& info)
{
    return {info.entityHandle, frames::Convert(info.boneMarker), info.offset};
}

void ProjectileStateCollector::Collect(frames::SimUpdateFrameT& frame)
{
    const SimulationProjectileSystem& projectiles = _context.GetProjSystem();
    for (const ProjectileHandle handle : _launched)
        if (const SimulationProjectile* projectile = projectiles.TryGetProjectile(handle))
            CollectOrLeaveOut([&] {
                const auto source = ToRecord(projectile->GetSource()), target = ToRecord(projectile->GetTarget());
                auto& record = frame.ProjectileInitStateItems.Add();
                record.ProjectileHandle = handle;
                record.TimeHandle = projectile->GetTimeStream();
                record.ProjDefId = projectile->GetDataId(); // reuses the memory of an earlier id
                record.Sourcebinding = source;
                record.TargetBinding = target;
            });
    _launched.clear();

    for (const auto& [handle, projectile] : projectiles.GetActiveProjectiles())
        frame.ProjectileFrameStateItems.Add() = {handle, projectile->GetFlightPercentComplete()};
}
} // namespace sim
