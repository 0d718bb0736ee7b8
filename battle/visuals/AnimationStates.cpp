#include "battle/visuals/AnimationStates.h"
#include "KeltoRules/GridRanges.h"
#include "ZorvikCore/Logger.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroBarracksView.h"
#include "battle/visuals/HeroGameplayView.h"

namespace battle
{
void FigureStateBehaviour::FindView(const engine::Animator& animator)
{
    if (_entity || _menuModel) return;
    _entity = animator.Host()->GetInParents<IEntityView>();
    _menuModel = animator.Host()->GetInParents<HeroBarracksView>();
}

const TransformMarker* FigureStateBehaviour::FindMarker(data::EntityMarkers marker) const
{
    if (_entity) return &_entity->GetTransformMarker(marker);
    return _menuModel ? &_menuModel->GetTransformMarker(marker) : nullptr;
}

// --- shakes

void CamShakeStateData::OnEnter(engine::Animator& animator)
{
    FindView(animator);
    _eventFired = false;
}

void CamShakeStateData::OnStep(engine::Animator&, float normalizedTime)
{
    if (normalizedTime <= ActivationTime || std::exchange(_eventFired, true)) return;
    OnCamShake::Fire(Strength, AsObject(_entity.Get()));
}

// --- effects

void AnimationVfxStateData::OnEnter(engine::Animator& animator)
{
    FindView(animator);
    _hasStarted = false;
    _vfx.reset();
}

void AnimationVfxStateData::OnStep(engine::Animator&, float normalizedTime)
{
    if (!_hasStarted && normalizedTime >= ActivationTime) Start();
}

void AnimationVfxStateData::OnExit(engine::Animator&)
{
    if (!_hasStarted && !DestroyOnStateExit) return Start();
    if (DestroyOnStateExit) The<VfxService>().Dispose(_vfx);
}

void AnimationVfxStateData::OnDisabled(engine::Animator&)
{
    if (!DestroyOnHostDestroyed && !_menuModel) return;
    if (auto* vfx = ServicesManager::Get<VfxService>()) vfx->Dispose(_vfx, EndVfx::Immediately);
}

Quat AnimationVfxStateData::RotationOf(data::Orientation orientation, const TransformMarker& bone) const
{
    if (orientation == data::Orientation::BoneLocalSpace) return bone.GetRotation();
    const auto* hero = dynamic_cast<const HeroGameplayView*>(_entity.Get());
    if (orientation != data::Orientation::DeriveFromSpawnedFacing || !hero) return {};
    const Vec2 facing = sim::GridMath::GetFacingXZDirection(hero->GetSpawnedFacing());
    return Quat::LookRotation({facing.x, 0, facing.y});
}

void AnimationVfxStateData::Start()
{
    _hasStarted = true;
    auto& vfx = The<VfxService>();
    const TransformMarker* bone = FindMarker(TargetBoneMarker);
    if (!bone) return;
    TargetingInfo target = Fixed(bone->GetPosition() + RotationOf(OffsetOrientation, *bone) * Offset);
    if (TrackBonePosition) target.Init(*bone, Offset, TargetingInfo::Axes::Own);
    OptionalVfxParams params{.lifetime = Duration, .staticRot = RotationOf(RotationOrientation, *bone), .delay = Delay};
    if (TrackBoneRotation) params.dynamicRot = bone;
    if (_entity && _entity->TimestreamHandle().IsValid())
        params.timeUpdateData = {TimeMode::Timestream, _entity->TimestreamHandle()};
    _vfx = vfx.Spawn(VfxAddress, target, params);
    if (PersistLevelRestart) vfx.MarkPersistThroughLevelRestart(_vfx);
}

// --- trails of weapons

void WeaponTrailAnimationStateData::OnEnter(engine::Animator& animator)
{
    FindView(animator);
    _state = TrailPhases::Waiting;
    _vfxId.reset();
}

void WeaponTrailAnimationStateData::OnStep(engine::Animator&, float normalizedTime)
{
    if (_state == TrailPhases::Waiting && normalizedTime > ActiveDuration.x) StartTrail();
    if (_state == TrailPhases::Active && normalizedTime > ActiveDuration.y) EndTrail(), _state = TrailPhases::Ending;
}

void WeaponTrailAnimationStateData::OnExit(engine::Animator&)
{
    if (_state == TrailPhases::Active) EndTrail(), _state = TrailPhases::Waiting;
}

void WeaponTrailAnimationStateData::StartTrail()
{
    _state = TrailPhases::Active;
    const TransformMarker* base = FindMarker(WeaponBaseMarker);
    const TransformMarker* tip = FindMarker(WeaponTipMarker);
    if (!base || !tip) return Logger::Error("missing entity animator", Owner::Tag10);
    const std::vector<TargetingInfo> tips{Following(*tip)};
    _vfxId = The<VfxService>().Spawn(VfxAddress, Following(*base), {.additionalTargets = &tips});
}

void WeaponTrailAnimationStateData::EndTrail()
{
    The<VfxService>().Dispose(std::exchange(_vfxId, {}));
}

REFLECT(CamShakeStateData, engine::StateBehaviour, Field(ActivationTime), Field(Strength))
REFLECT(AnimationVfxStateData, engine::StateBehaviour, Field(ActivationTime), Field(VfxAddress), Field(Delay),
        Field(Duration), Field(DestroyOnStateExit), Field(DestroyOnHostDestroyed), Field(PersistLevelRestart),
        Field(TargetBoneMarker), Field(TrackBonePosition), Field(Offset), Field(OffsetOrientation),
        Field(TrackBoneRotation), Field(RotationOrientation))
REFLECT(WeaponTrailAnimationStateData, engine::StateBehaviour, Field(VfxAddress), Field(WeaponBaseMarker),
        Field(WeaponTipMarker), Field(ActiveDuration))
} // namespace battle
