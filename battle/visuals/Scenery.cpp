#include "battle/visuals/Scenery.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/UnitGameplayView.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/motion/Animator.h"
#include "engine/world/Chance.h"
#include "engine/world/World.h"
#include "shell/QualitySettingsService.h"

namespace battle
{
void GameWorldVfxRoot::OnCreated()
{
    const auto isOfUnit = [](const engine::Component* part) {
        return part->Host()->GetInParents<UnitGameplayView>() != nullptr; // units have their own time
    };
    for (auto* particles : Host()->GetInChildren<engine::ParticleSystem>(engine::Inactive::Include))
    {
        if (isOfUnit(particles)) continue;
        particles->Pause();
        _particleSystems.emplace_back(particles);
    }
    for (auto* animator : Host()->GetInChildren<engine::Animator>(engine::Inactive::Include))
    {
        if (isOfUnit(animator)) continue;
        animator->SetManual(true);
        animator->Step(0);
        _animators.emplace_back(animator);
    }
    OnGameTick::RegisterListener<&GameWorldVfxRoot::OnTick>(this);
}

void GameWorldVfxRoot::OnTick(float seconds)
{
    for (const auto& particles : _particleSystems)
        if (particles) particles->Advance(seconds);
    for (const auto& animator : _animators)
        if (animator) animator->Step(seconds);
}

void RainController::OnCreated()
{
    for (const auto& renderer : _lightningAffectedRenderers)
        if (!renderer)
            Logger::Warning("Rain Controller: Lighting Affected Renderer has empty entry!", Owner::Tag10, {},
                            ReportingMethod::LocalOnly);
    OnSetPrecipitationEnabled::RegisterListener<&RainController::OnSetPrecipitation>(this);
    OnSetPrecipitation(The<QualitySettingsService>().IsPrecipitationEnabled());
}

void RainController::OnSetPrecipitation(bool isEnabled)
{
    if (_rainMesh) _rainMesh->SetEnabled(isEnabled);
    SetEnabled(isEnabled);
}

static float Among(Vec2 range)
{
    return engine::Engine::Current()->Part<engine::Chance>().Between(range.x, range.y);
}

float RainController::NextIntensity() const
{
    return std::max(1.0f, _intensity + Among(_lightningPulseChange));
}

// Sets the time for materials in menus, where there is no TickManager to do it.
static void ShareTimeOutsideBattles()
{
    if (!ServicesManager::Has<TickManager>()) ShareTime(static_cast<float>(MainLoop::GameTime()));
}

void SnowController::OnFrame()
{
    ShareTimeOutsideBattles();
}

void RainController::OnFrame()
{
    ShareTimeOutsideBattles();
    MoveLightning(MainLoop::GameTime());
    const Color light{_lightning, _lightning, _lightning, 1};
    for (const auto& lit : _lightningAffectedRenderers)
    {
        engine::WorldRenderer* renderer = lit.Get();
        if (!renderer) continue;
        engine::Values block = renderer->Block();
        block.Set("_BaseColor", light);
        renderer->SetBlock(block);
    }
}

void RainController::MoveLightning(double now)
{
    if (_pulsesRemaining < 1)
    {
        _pulsesRemaining =
            engine::Engine::Current()->Part<engine::Chance>().Between(_lightningMinPulses, _lightningMaxPulses - 1);
        _intensity = Among(_lightningStrikeIntensity);
        _last = _next = {std::max(_next.time, now) + Among(_lightningStrikeDelay), NextIntensity()};
    }
    _lightning = 1;
    if (_pulsesRemaining < 1 || now < _last.time) return;
    if (now > _next.time)
    {
        _last = _next;
        _next = {_last.time + Among(_lightningPulseDelay), NextIntensity()};
        _pulsesRemaining--;
    }
    const double length = _next.time - _last.time;
    const double share = length > 0 ? std::clamp((now - _last.time) / length, 0.0, 1.0) : 0;
    _lightning = _last.intensity + (_next.intensity - _last.intensity) * static_cast<float>(share);
}

REFLECT(GameWorldVfxRoot, engine::Component)
REFLECT(SnowController, engine::Component)
REFLECT(RainController, engine::Component, Field(_lightningStrikeDelay), Field(_lightningPulseDelay),
        Field(_lightningStrikeIntensity), Field(_lightningPulseChange), Field(_lightningMinPulses),
        Field(_lightningMaxPulses), Field(_rainMesh), Field(_lightningAffectedRenderers))
} // namespace battle
