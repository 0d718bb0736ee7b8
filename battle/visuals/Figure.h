#pragma once
// The figure of a unit: its bones, animations and look. It is configured by a component at the root of its template:
//
//     { "template": "hero", "name": "thorn_archer", "components": [
//         { "type": "HeroViewDataConfig", "turnRoot": "@Root", "animator": "@", "fades": { "DissolveDelay": 0.4 } } ] }
//
// A node below "turnRoot" that has the name of a marker, such as "HitLocation", is the place of that marker.
#include "battle/client/Positions.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/EntityAnimation.h"
#include "engine/effects/ParticleSystem.h"
#include <array>

namespace battle
{
class BoneMapper
{
  public:
    void Init(engine::SceneObject& root);

    // Returns the figure's root if no node has the marker's name.
    const TransformMarker& GetEntityMarker(data::EntityMarkers marker) const;

    void EnterPlay(); // markers follow their nodes
    void ExitPlay();  // markers stay where they are, with all that follows them

  private:
    static constexpr std::size_t Count = static_cast<std::size_t>(data::EntityMarkers::Vfx5) + 1;

    std::unique_ptr<TransformMarker> _rootMarker;
    std::array<std::unique_ptr<TransformMarker>, Count> _boneTransformMarkers;
};

// When a figure appears and dissolves, in seconds of the battle.
struct FadeSettings
{
    RECORD(FadeSettings)
    float DissolveDelay = 1;
    float DissolveDuration = 1;
    float FadeInDelay = 0.05f;
    float FadeInDuration = 0.2f;
};

// Makes a figure appear, dissolve and flash, through the values named in engine/world/WorldRenderer.h.
class EntityMaterialController
{
  public:
    void Init(engine::SceneObject& modelRoot, const FadeSettings& settings);

    void EnterDefault() { Enter(States::Default, 0, 1); }
    void PlayDeploy() { Enter(States::Deploying, 0, 0); }
    void PlayDeath() { Enter(States::Dying, 0, 1); }
    void PlayHitFlash(const HitVfxColorProfile& profile); // in real time
    void Update(float seconds);

    float GetDyingLerpVal() const;
    bool IsFullDissolved() const { return _state == States::Dying && GetDyingLerpVal() >= 1; }

  private:
    enum class States
    {
        Default,
        Dying,
        Deploying
    };

    void Enter(States state, float death, float fadeIn);
    bool UpdateFlash();
    void Apply();

    FadeSettings _settings;
    States _state{};
    float _curStateTime = 0;
    double _hitFlashStartTime = -1; // negative: no flash
    engine::Curve _hitFlashCurve;
    engine::Values _block;
    std::vector<Ref<engine::WorldRenderer>> _renderers;
};

// An effect that is part of the model itself: the node that carries it, and how it is turned.
struct EmbeddedVfxLink
{
    RECORD(EmbeddedVfxLink)
    Ref<engine::SceneObject> AttachmentTransform;
    std::string PathRelativeToRoot;
    Vec3 FinalTransformPosOffset, FinalTransformRotOffset;
    Vec3 FinalTransformScale{1, 1, 1};
};

class UnitViewDataConfig : public engine::Component
{
    REFLECTED(UnitViewDataConfig)
  public:
    Ref<engine::SceneObject> _turnRoot; // turned to face where the unit looks
    Ref<engine::Animator> _animator;
    FadeSettings _fades;
    UnitDeathSizes DeathSize = UnitDeathSizes::Small;
    float DeathVfxDelay = 0;    // seconds
    Vec3 _viewerRotationOffset; // how far it is turned in menus, in degrees
    std::vector<EmbeddedVfxLink> _embeddedVfx;
};

// How the camera frames the hero's ability.
struct ActionCamConfig
{
    RECORD(ActionCamConfig)
    float ActionCamVertYShift = 0;
    float FocusYShift = 0;
};

class HeroViewDataConfig : public UnitViewDataConfig
{
    REFLECTED(HeroViewDataConfig)
  public:
    battle::ActionCamConfig ActionCamConfig;
};

class EnemyViewDataConfig : public UnitViewDataConfig
{
    REFLECTED(EnemyViewDataConfig)
};

struct Figure
{
    explicit Figure(const UnitViewDataConfig& config);

    const UnitViewDataConfig& config;
    BoneMapper bones;
    EntityAnimator2 animator;
    EntityMaterialController look;
    GameplayAnimDriver driver;
    std::vector<Ref<engine::ParticleSystem>> particleSystems;
};
} // namespace battle
