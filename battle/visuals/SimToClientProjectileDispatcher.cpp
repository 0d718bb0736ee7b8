#include "battle/visuals/SimToClientProjectileDispatcher.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/client/Positions.h"
#include "battle/client/UpdateState.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/ProjectileService.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"

namespace battle
{
SimToClientProjectileDispatcher::SimToClientProjectileDispatcher()
{
    using Self = SimToClientProjectileDispatcher;
    ClientCurrencyProjectileEvent::RegisterListener<&Self::OnCurrencyProjectile>(this);
    OnClientProjectileImpact::RegisterListener<&Self::HandleClientProjectileImpact>(this);
    OnClientProjectileDestroyed::RegisterListener<&Self::HandleClientProjectileDestroyed>(this);
}

SimToClientProjectileDispatcher::Flying* SimToClientProjectileDispatcher::Find(sim::ProjectileHandle Flying::* key,
                                                                               sim::ProjectileHandle wanted)
{
    const auto found = std::ranges::find(_flying, wanted, key);
    return found == _flying.end() ? nullptr : &*found;
}

void SimToClientProjectileDispatcher::ProcessUpdate(const UpdateState& update)
{
    try
    {
        for (const auto& launched : update.BaseFrame.ProjectileInitStateItems) Launch(launched);
        for (const auto& state : update.ProjectileState) Move(state);
        DestroyWhatHasEnded();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error in SimToClientProjectileDispatcher.ProcessUpdate",
                          Owner::Tag10);
    }
}

// Launches a projectile from where its source is now, towards its target, which it follows. If one of these units has
// left, its last place counts.
void SimToClientProjectileDispatcher::Launch(const frames::ProjectileInitStateT& launched)
{
    const auto fail = [](std::string_view reason, std::string_view key, std::string value) {
        Logger::Warning("Cannot translate simulation projectile", Owner::Tag10,
                        {{"reason", std::string(reason)}, {std::string(key), std::move(value)}});
    };
    if (!launched.ProjectileHandle.IsValid())
        return Logger::Warning("Simulation sent invalid projectile handle for init", Owner::Tag10, {},
                               ReportingMethod::LocalOnly);
    if (Find(&Flying::ofSim, launched.ProjectileHandle))
        return Logger::Warning("Simulation sent init data for a projectile id twice... ", Owner::Tag10, {},
                               ReportingMethod::LocalOnly);

    auto& projectiles = The<ProjectileService>();
    const sim::ProjectileDefinition* definition = projectiles.GetProjectileDef(launched.ProjDefId);
    if (!definition) return fail("missing def", "defId", launched.ProjDefId);

    const EntityViewManager& views = The<SimViewService>().GetEntityViewManager();
    const auto locate = [&](const frames::ProjEntityPosBindingT& binding) {
        TargetingInfo place;
        if (const auto* marker = views.TryGetEntityViewBone(binding.EntityHandle, frames::Convert(binding.BoneMarker)))
            place.Init(*marker);
        else if (const auto last = views.TryGetEntityLastPos(binding.EntityHandle))
            place.Init(*last);
        return place;
    };
    const auto number = [](sim::EntityHandle handle) { return std::to_string(handle.IsValid() ? handle.GetId() : 0); };
    const TargetingInfo source = locate(launched.Sourcebinding);
    if (!source.IsValid())
        return fail("failed to find source view", "entityHandle", number(launched.Sourcebinding.EntityHandle));
    const TargetingInfo target = locate(launched.TargetBinding);
    if (!target.IsValid())
        return fail("failed to find target view", "entityHandle", number(launched.TargetBinding.EntityHandle));

    const auto client = projectiles.LaunchProj(*definition, source.GetPosition(), target, 0,
                                               ClientProjectileParams::BuildFromSim(launched.TimeHandle));
    if (client.IsValid()) _flying.push_back({launched.ProjectileHandle, client});
}

void SimToClientProjectileDispatcher::Move(const frames::ProjectileFrameStateT& state)
{
    Flying* flying = Find(&Flying::ofSim, state.ProjectileHandle);
    if (!flying) return;
    flying->isReported = true;
    The<ProjectileService>().SetFlightPercent(flying->ofClient,
                                              state.PercentComplete); // the projectile may end, and `flying` with it
}

void SimToClientProjectileDispatcher::DestroyWhatHasEnded()
{
    auto& projectiles = The<ProjectileService>();
    for (std::size_t i = _flying.size(); i-- > 0;)
        if (!std::exchange(_flying[i].isReported, false))
        {
            const auto ended = _flying[i].ofClient;
            _flying.erase(_flying.begin() + static_cast<std::ptrdiff_t>(i));
            projectiles.DestroyProjectile(ended);
        }
}

void SimToClientProjectileDispatcher::RestartLevel()
{
    try
    {
        The<ProjectileService>().DestroyAllProjectiles();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Failed to destroy projectiles", Owner::Tag10);
    }
    _flying.clear();
    _points.clear();
}

void SimToClientProjectileDispatcher::OnCurrencyProjectile(const frames::CurrencyProjectileEventDataT& data)
{
    const SO_CommonVfxLibrary& common = CommonVfx();
    _pointsDefinition = {.Mode = sim::ProjectileFlightMode::FixedDuration,
                         .FixedDuration = common.ProjectileDuration,
                         .ArcFactor = 0.06f,
                         .ProjectileVfx = common.DeploymentCurrencyProjectile};
    const auto points = The<ProjectileService>().LaunchProj(
        _pointsDefinition, data.SourcePos + Vec3{0, 1, 0}, The<GameplayCameraService>().GetDeploymentCurrencyPos(),
        common.CurrencyProjectileDelay, ClientProjectileParams::BuildClient());
    if (points.IsValid()) _points.push_back(points);
    The<VfxService>().Spawn(common.DeploymentCurrencyPopupVfx, Fixed(data.SourcePos), {.lifetime = 1});
}

void SimToClientProjectileDispatcher::HandleClientProjectileImpact(sim::ProjectileHandle projectile)
{
    if (std::erase(_points, projectile)) GameEvents::OnDeploymentPointsAnimate::Fire();
}

void SimToClientProjectileDispatcher::HandleClientProjectileDestroyed(sim::ProjectileHandle projectile)
{
    std::erase_if(_flying, [&](const Flying& flying) { return flying.ofClient == projectile; });
}
} // namespace battle
