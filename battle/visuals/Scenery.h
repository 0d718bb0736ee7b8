#pragma once
// Components for everything that moves in the landscape around a battlefield.
//
//     { "name": "Storm", "components": [
//         { "type": "RainController", "rainMesh": "@Rain", "lightningAffectedRenderers": ["@Castle"] } ] }
#include "ZorvikCore/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/WorldRenderer.h"
#include <vector>

namespace engine
{
class Animator;
class ParticleSystem;
} // namespace engine

namespace battle
{
// Runs all effects and animators of a landscape in the battle's time, except those of units. Add it before the
// landscape becomes active.
class GameWorldVfxRoot : public engine::Component
{
    REFLECTED(GameWorldVfxRoot)
  public:
    void OnCreated() override;

  private:
    void OnTick(float seconds);

    std::vector<Ref<engine::ParticleSystem>> _particleSystems;
    std::vector<Ref<engine::Animator>> _animators;
};

struct OnSetPrecipitationEnabled : Event<OnSetPrecipitationEnabled, bool>
{
};

// For landscapes with snow, whose flakes are particles: keeps materials moving in menus. No template uses this yet.
class SnowController : public engine::Component, public engine::IFrameStep
{
    REFLECTED(SnowController)
  public:
    void OnFrame() override;
};

// Rain with lightning, which lights up some things in pulses.
class RainController : public engine::Component, public engine::IFrameStep
{
    REFLECTED(RainController)
  public:
    void OnCreated() override;
    void OnFrame() override;
    float Lightning() const { return _lightning; } // the light's strength; 1: no lightning

  private:
    void OnSetPrecipitation(bool isEnabled);
    float NextIntensity() const;
    void MoveLightning(double now);

    Vec2 _lightningStrikeDelay{1, 3};        // seconds; all of these are {from, to}
    Vec2 _lightningPulseDelay{0.07f, 0.15f}; // seconds
    Vec2 _lightningStrikeIntensity{1, 2};
    Vec2 _lightningPulseChange{-2, 0.75f};
    int _lightningMinPulses = 7, _lightningMaxPulses = 12; // the maximum is exclusive
    Ref<engine::WorldRenderer> _rainMesh;
    std::vector<Ref<engine::WorldRenderer>> _lightningAffectedRenderers;

    struct Pulse
    {
        double time = 0;
        float intensity = 1;
    };

    Pulse _last, _next;
    float _lightning = 1, _intensity = 1;
    int _pulsesRemaining = 0;
};
} // namespace battle
