#include "battle/visuals/ProjectileService.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/VfxService.h"
#include "engine/scene/Engine.h"
#include <algorithm>

namespace battle
{
struct ProjectileService::Flying
{
    // A projectile in flight; once it has ended, its object stays for its trail.
    struct ClientProjectile final : sim::Projectile
    {
        sim::ProjectileHandle handle;
        ClientProjectileParams params;
        TargetingInfo target;
        Ref<engine::SceneObject> object;
        std::unique_ptr<TransformMarker> marker;
        VfxId model, trail;
        bool isSeen = false;
        float timeSinceDestruction = 0; // seconds of the battle

        TimeUpdateData Time() const
        {
            return params.isFromSimData ? TimeUpdateData{TimeMode::Timestream, params.vfxUpdateHandle}
                                        : TimeUpdateData{TimeMode::ClientGameTick};
        }

        void Place() const
        {
            if (!object) return;
            object->SetPosition(GetCurrentPosition());
            if (LengthSquared(GetHeading()) > 0) object->SetRotation(Quat::LookRotation(GetHeading()));
        }

        std::optional<Vec3> GetEndPoint() const override
        {
            return target.IsValid() ? std::optional(target.GetPosition()) : std::nullopt;
        }

        void HandleLaunch() override
        {
            isSeen = true;
            Place();
            marker->Refresh();
            auto& vfx = The<VfxService>();
            const TargetingInfo follow = Following(*marker);
            model = vfx.Spawn(GetDefinition().ProjectileVfx, follow,
                              {.lifetime = 0, .dynamicRot = marker.get(), .timeUpdateData = Time()});
            trail = vfx.Spawn(GetDefinition().TrailVfx, follow, {.lifetime = 0, .timeUpdateData = Time()});
            OnClientProjectileSpawn::Fire(handle);
        }

        void HandleImpact() override
        {
            Place();
            The<VfxService>().Spawn(GetDefinition().ImpactVfx, Fixed(GetCurrentPosition()),
                                    {.lifetime = 2.5f, .timeUpdateData = Time()});
            OnClientProjectileImpact::Fire(handle);
        }

        void HandleEnd() override
        {
            The<VfxService>().Dispose(std::exchange(model, std::nullopt));
            OnClientProjectileDestroyed::Fire(handle);
        }

        void EndTrail()
        {
            if (auto* vfx = ServicesManager::Get<VfxService>()) vfx->Dispose(std::exchange(trail, std::nullopt));
            if (isSeen) marker->Expire();
            isSeen = false;
        }
    };

    explicit Flying(const IGameDataProvider& gameData) : definitions(gameData) {}

    sim::ProjectileDefinitionLibrary definitions;
    std::vector<std::unique_ptr<ClientProjectile>> active, free;
    std::uint32_t lastHandle = 0;

    ClientProjectile* Find(sim::ProjectileHandle handle) const
    {
        const auto found = std::ranges::find_if(
            active, [handle](const auto& flying) { return flying->handle == handle && flying->IsActive(); });
        return found == active.end() ? nullptr : found->get();
    }

    std::unique_ptr<ClientProjectile> Take()
    {
        if (!free.empty())
        {
            auto projectile = std::move(free.back());
            free.pop_back();
            return projectile;
        }
        auto projectile = std::make_unique<ClientProjectile>();
        if (engine::SceneObject* container = The<VfxService>().GetVfxContainer())
            projectile->object = container->AddChild(Make<engine::SceneObject>("Projectile"));
        projectile->marker = std::make_unique<TransformMarker>(projectile->object.Get());
        return projectile;
    }
};

ProjectileService::ProjectileService()
{
    _flying = std::make_unique<Flying>(The<GameDataService>());
    OnGameTick::RegisterListener<&ProjectileService::OnTick>(this);
    ClientBattleEndEvent::RegisterListener<&ProjectileService::OnBattleEnd>(this);
}

ProjectileService::~ProjectileService() = default;

void ProjectileService::OnDestroy()
{
    if (!_flying) return;
    for (auto* list : {&_flying->active, &_flying->free})
        for (const auto& projectile : *list)
        {
            projectile->EndTrail();
            engine::Destroy(projectile->object.Get());
        }
    _flying.reset();
}

const sim::ProjectileDefinition* ProjectileService::GetProjectileDef(std::string_view id) const
{
    return _flying ? _flying->definitions.GetProjectileDefinition(id) : nullptr;
}

sim::ProjectileHandle ProjectileService::LaunchProj(const sim::ProjectileDefinition& definition, Vec3 source,
                                                    const TargetingInfo& target, float delay,
                                                    const ClientProjectileParams& params)
{
    if (!_flying || !target.IsValid())
    {
        Logger::Error("Failed to launch projectile...", Owner::Tag10, {{"id", definition.Id}});
        return {};
    }
    auto& projectile = *_flying->active.emplace_back(_flying->Take());
    projectile.handle = sim::ProjectileHandle(++_flying->lastHandle);
    projectile.params = params;
    projectile.target = target;
    projectile.timeSinceDestruction = 0;
    projectile.Prepare(definition, source, delay);
    const auto handle = projectile.handle;
    projectile.Advance(0);
    return handle;
}

void ProjectileService::SetFlightPercent(sim::ProjectileHandle handle, float percent)
{
    auto* projectile = _flying ? _flying->Find(handle) : nullptr;
    if (!projectile) return;
    projectile->SetPositionAccordingToFlightPercent(percent);
    projectile->Place();
}

void ProjectileService::DestroyProjectile(sim::ProjectileHandle handle)
{
    if (auto* projectile = _flying ? _flying->Find(handle) : nullptr) projectile->Destroy();
}

void ProjectileService::DestroyAllProjectiles()
{
    for (std::size_t i = 0; _flying && i < _flying->active.size(); i++)
        if (_flying->active[i]->IsActive()) _flying->active[i]->Destroy();
}

void ProjectileService::OnTick(float seconds)
{
    constexpr float trailTime = 2;
    if (!_flying) return;
    auto& active = _flying->active;
    for (std::size_t i = 0; i < active.size(); i++)
    {
        auto& projectile = *active[i];
        if (!projectile.IsActive())
            projectile.timeSinceDestruction += seconds;
        else if (!projectile.params.isFromSimData)
        {
            projectile.Advance(seconds);
            projectile.Place();
        }
    }
    for (std::size_t i = active.size(); i-- > 0;)
        if (!active[i]->IsActive() && active[i]->timeSinceDestruction >= trailTime) Recycle(i);
}

void ProjectileService::Recycle(std::size_t index)
{
    auto& active = _flying->active;
    active[index]->EndTrail();
    _flying->free.push_back(std::move(active[index]));
    active.erase(active.begin() + static_cast<std::ptrdiff_t>(index));
}

void ProjectileService::OnBattleEnd(const sim::BattleEndData&)
{
    if (!_flying) return;
    DestroyAllProjectiles();
    while (!_flying->active.empty()) Recycle(_flying->active.size() - 1);
}
} // namespace battle
