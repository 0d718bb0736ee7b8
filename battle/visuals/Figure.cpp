#include "battle/visuals/Figure.h"
#include "ZorvikCore/Clock.h"
#include <algorithm>

namespace battle
{
REFLECT(FadeSettings, void, Field(DissolveDelay), Field(DissolveDuration), Field(FadeInDelay), Field(FadeInDuration))
REFLECT_ENUM(UnitDeathSizes, Small, Medium, Large)
REFLECT(EmbeddedVfxLink, void, Field(AttachmentTransform), Field(PathRelativeToRoot), Field(FinalTransformPosOffset),
        Field(FinalTransformRotOffset), Field(FinalTransformScale))
REFLECT(UnitViewDataConfig, engine::Component, Field(_turnRoot), Field(_animator), Field(_fades), Field(DeathSize),
        Field(DeathVfxDelay), Field(_viewerRotationOffset), Field(_embeddedVfx))
REFLECT(ActionCamConfig, void, Field(ActionCamVertYShift), Field(FocusYShift))
REFLECT(HeroViewDataConfig, UnitViewDataConfig, Field(ActionCamConfig))
REFLECT(EnemyViewDataConfig, UnitViewDataConfig)

Figure::Figure(const UnitViewDataConfig& source) : config(source), animator(source._animator.Get()), driver(animator)
{
    engine::SceneObject& host = *config.Host();
    engine::SceneObject* turnRoot = config._turnRoot.Get();
    bones.Init(turnRoot ? *turnRoot : host);
    look.Init(host, config._fades);
    const auto systems = host.GetInChildren<engine::ParticleSystem>(engine::Inactive::Include);
    particleSystems.assign(systems.begin(), systems.end());
}

// --- bones

void BoneMapper::Init(engine::SceneObject& root)
{
    static constexpr std::array<std::string_view, Count> names = {
        "Root", "HitLocation", "ProjectileSpawn", "WeaponTip", "WeaponBase", "Overhead", "Vfx1", "Vfx2", "Vfx3",
        "Vfx4", "Vfx5"};
    _rootMarker = std::make_unique<TransformMarker>(&root);
    root.Walk(engine::Inactive::Include, [this, &root](const engine::SceneObject& node) {
        const auto name = std::ranges::find(names, node.Name());
        if (name == names.end() || &node == &root) return;
        auto& marker = _boneTransformMarkers[static_cast<std::size_t>(name - names.begin())];
        if (!marker) marker = std::make_unique<TransformMarker>(const_cast<engine::SceneObject*>(&node));
    });
}

const TransformMarker& BoneMapper::GetEntityMarker(data::EntityMarkers marker) const
{
    const auto index = static_cast<std::size_t>(marker);
    const bool isMapped = index < Count && _boneTransformMarkers[index];
    return isMapped ? *_boneTransformMarkers[index] : *_rootMarker;
}

void BoneMapper::EnterPlay()
{
    _rootMarker->Refresh();
    for (const auto& marker : _boneTransformMarkers)
        if (marker) marker->Refresh();
}

void BoneMapper::ExitPlay()
{
    _rootMarker->Expire();
    for (const auto& marker : _boneTransformMarkers)
        if (marker) marker->Expire();
}

// --- the look

constexpr engine::ValueId deathValue("_Death"), fadeInValue("_FadeIn"), flashStrength("_FresnelStrength");
constexpr engine::ValueId flashMaximum("_FresnelMaxStrength"), flashColor("_FresnelOuterColor");

void EntityMaterialController::Init(engine::SceneObject& modelRoot, const FadeSettings& settings)
{
    _settings = settings;
    const auto renderers = modelRoot.GetInChildren<engine::WorldRenderer>(engine::Inactive::Include);
    _renderers.assign(renderers.begin(), renderers.end());
}

void EntityMaterialController::Enter(States state, float death, float fadeIn)
{
    _state = state;
    _curStateTime = 0;
    _block.Set(deathValue, death);
    _block.Set(fadeInValue, fadeIn);
    Apply();
}

void EntityMaterialController::Apply()
{
    for (const auto& renderer : _renderers)
        if (renderer) renderer->SetBlock(_block);
}

static float Share(float time, float delay, float duration)
{
    return std::clamp((time - std::max(0.0f, delay)) / std::max(0.1f, duration), 0.0f, 1.0f);
}

float EntityMaterialController::GetDyingLerpVal() const
{
    return Share(_curStateTime, _settings.DissolveDelay, _settings.DissolveDuration);
}

void EntityMaterialController::PlayHitFlash(const HitVfxColorProfile& profile)
{
    _hitFlashCurve = profile.StrengthCurve;
    _hitFlashStartTime = Clock::Seconds();
    _block.Set(flashMaximum, profile.FresnelMaxStrength);
    _block.Set(flashColor, profile.FresnelOuterColor);
}

// Returns whether the flash has changed the look.
bool EntityMaterialController::UpdateFlash()
{
    if (_hitFlashStartTime < 0) return false;
    const auto elapsed = static_cast<float>(Clock::Seconds() - _hitFlashStartTime);
    const bool isOver = elapsed > _hitFlashCurve.EndTime();
    _block.Set(flashStrength, isOver ? 0 : std::clamp(_hitFlashCurve.At(elapsed), 0.0f, 1.0f));
    if (isOver) _hitFlashStartTime = -1;
    return true;
}

void EntityMaterialController::Update(float seconds)
{
    _curStateTime += seconds;
    const bool hasFlashed = UpdateFlash();
    if (_state == States::Default && !hasFlashed) return;
    if (_state == States::Dying) _block.Set(deathValue, GetDyingLerpVal());
    if (_state == States::Deploying)
    {
        const float fade = Share(_curStateTime, _settings.FadeInDelay, _settings.FadeInDuration);
        if (fade >= 1) return EnterDefault();
        _block.Set(fadeInValue, fade);
    }
    Apply();
}
} // namespace battle
