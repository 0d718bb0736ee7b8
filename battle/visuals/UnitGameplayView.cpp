#include "battle/visuals/UnitGameplayView.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/VfxService.h"
#include <cmath>

namespace battle
{
UnitGameplayView::UnitGameplayView() = default;
UnitGameplayView::~UnitGameplayView() = default;

void UnitGameplayView::Init()
{
    _figure = std::make_unique<Figure>(Host()->Need<UnitViewDataConfig>());
}

float UnitGameplayView::GetPercentHealth() const
{
    const UnitState& state = State();
    return state.MaxHp < 1 ? 0 : static_cast<float>(state.CurHp) / static_cast<float>(state.MaxHp);
}

const TransformMarker& UnitGameplayView::GetTransformMarker(data::EntityMarkers marker) const
{
    return _figure->bones.GetEntityMarker(marker);
}

TargetingInfo UnitGameplayView::Overhead(Vec3 offset) const
{
    TargetingInfo target;
    target.Init(GetTransformMarker(data::EntityMarkers::Root), Vec3{0, GetOverheadUIOffset(), 0} + offset,
                TargetingInfo::Axes::View);
    return target;
}

Vec3 UnitGameplayView::GetPosition() const
{
    return Alive() ? Host()->Position() : Vec3{};
}

Quat UnitGameplayView::GetRotation() const
{
    const engine::SceneObject* turned = _figure->config._turnRoot.Get();
    return turned ? turned->Rotation() : Quat{};
}

void UnitGameplayView::Turn(const Quat& rotation)
{
    if (engine::SceneObject* turned = _figure->config._turnRoot.Get()) turned->SetRotation(rotation);
}

// A hit without a direction doesn't interrupt the current recoil.
void UnitGameplayView::StartBack(Vec3 way)
{
    if (way != Vec3{}) _startedBack = way;
}

void UnitGameplayView::SetAnimMorphSpeed(float factor)
{
    _figure->animator.SetAnimMorphSpeed(factor);
}

EntityMaterialController& UnitGameplayView::MaterialController()
{
    return _figure->look;
}

// --- entering and leaving play

void UnitGameplayView::BindNewUnitView(const UnitViewBindingData& binding)
{
    UnitState& state = ChangedState();
    state.Element = binding.Element;
    state.ViewKey = binding.TemplateAddress;
    state.HitsplatColor = binding.HitSplatColor;
    state.HpBarScale = binding.HpBarScale;
    state.HpBarYOffset = binding.HpBarYOffset;
    state.IsStunned = false;
    _figure->driver.Bind(binding.IsHero);
    Host()->SetActive(true);
}

void UnitGameplayView::SetInPlay(sim::EntityHandle entity, sim::TimeStreamHandle timeStream)
{
    _entity = entity;
    _timeStream = timeStream;
    _isInPlay = true;
    _hasSimEnded = false; // heroes are bound once, and fight again after a restart
    ChangedState().IsDead = false;
    _figure->look.EnterDefault();
    _figure->bones.EnterPlay();
    Host()->SetActive(true);
    SetParticlesActive(true);
}

void UnitGameplayView::SetParticlesActive(bool isActive)
{
    for (const auto& system : _figure->particleSystems)
        if (system) system->Host()->SetActive(isActive);
}

void UnitGameplayView::HideView()
{
    if (!Alive()) return;
    Host()->SetPosition(outOfSight);
    Host()->SetActive(false);
}

void UnitGameplayView::RemoveFromPlay()
{
    _figure->bones.ExitPlay();
    OnInvisChanged(false);
    _entity = {};
    _timeStream = {};
    _isInPlay = false;
    HideView();
}

void UnitGameplayView::OnRestart()
{
    HideView();
    OnRestartInternal();
}

void UnitGameplayView::Dispose()
{
    if (!_figure || !Alive()) return;
    ToggleStunVfx(false);
    RemoveFromPlay();
}

// --- updates from frames

void UnitGameplayView::UpdateInPlayUnit(const frames::ClientCoreUnitStateT& data)
{
    UnitState& state = ChangedState();
    _figure->driver.UpdateFrameData(UnitAnimDriverData::Of(data.ActivityData));
    Turn(data.Rot);
    Host()->SetPosition(data.Pos);

    const bool hasHealthChanged = std::exchange(state.CurHp, data.UnitStats.CurHp) != data.UnitStats.CurHp;
    if (hasHealthChanged) GameEvents::ClientUnitHealthChanged::Fire(*this); // MaxHp still has its previous value here
    state.MaxHp = data.UnitStats.MaxHp;

    const bool isStunned = data.ActivityData.ActivityState == frames::UnitViewActivityState::Stunned;
    if (std::exchange(state.IsStunned, isStunned) == isStunned) return;
    ClientUnitStunStatusChanged::Fire(*this);
    ToggleStunVfx(isStunned);
}

void UnitGameplayView::Animate(float seconds)
{
    _figure->driver.Update(seconds);
}

void UnitGameplayView::UpdateLook(float seconds)
{
    _figure->look.Update(seconds);
    if (engine::SceneObject* turned = _figure->config._turnRoot.Get(); turned && _startedBack != Vec3{})
    {
        _startedBack = Length(_startedBack) < 0.01f ? Vec3{} : _startedBack * std::exp(-11 * seconds);
        turned->SetPosition(Host()->Position() + _startedBack);
    }
    if (_hasSimEnded && _isInPlay && State().IsDead && _figure->look.IsFullDissolved()) RemoveFromPlay();
}

// --- effects

void UnitGameplayView::ToggleStunVfx(bool isOn)
{
    auto& vfx = The<VfxService>();
    if (!isOn)
        vfx.Dispose(std::exchange(_stunVfxId, std::nullopt));
    else if (!_stunVfxId && !State().IsDead)
        _stunVfxId = vfx.Spawn("vfx_stun", Following(GetTransformMarker(data::EntityMarkers::Root)));
}

void UnitGameplayView::OnInvisChanged(bool isInvisible)
{
    auto& vfx = The<VfxService>();
    vfx.Dispose(std::exchange(_invisVfxId, std::nullopt));
    if (isInvisible)
        _invisVfxId = vfx.Spawn(CommonVfx().InvisibilityVfx, Following(GetTransformMarker(data::EntityMarkers::Root)),
                                {.timeUpdateData = {TimeMode::Timestream, _timeStream}});
}

void UnitGameplayView::OnUnitDeath(const frames::UnitDestroyedEventDataT& death)
{
    ChangedState().IsDead = true;
    ToggleStunVfx(false);
    if (death.DestroyType == frames::DestroyType::KilledInCombat || death.DestroyType == frames::DestroyType::Wiped)
        PlayDeathVfx();
    OnInvisChanged(false);
    SetParticlesActive(false);
    OnUnitDeathInternal(death);
}

void UnitGameplayView::PlayDeathVfx()
{
    _figure->look.PlayDeath();
    The<VfxService>().Spawn(CommonVfx().GetDeathVfx(_figure->config.DeathSize),
                            Following(GetTransformMarker(data::EntityMarkers::HitLocation)),
                            {.lifetime = 4,
                             .delay = std::max(0.0f, _figure->config.DeathVfxDelay),
                             .timeUpdateData = {TimeMode::ClientGameTick}});
}
} // namespace battle
