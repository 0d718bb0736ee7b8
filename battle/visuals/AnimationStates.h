#pragma once
// Behaviours of a figure's animator states, listed in its controller's file. Times without a unit are fractions of the
// state's length.
//
//     { "name": "attack", "clip": "unit-attack", "behaviours": [
//         { "type": "AnimationVfxStateData", "ActivationTime": 0.4, "VfxAddress": "vfx-slash", "Duration": 0.5,
//           "TargetBoneMarker": "WeaponTip" },
//         { "type": "WeaponTrailAnimationStateData", "VfxAddress": "vfx-blade_trail", "ActiveDuration": "0.2, 0.6" },
//         { "type": "CamShakeStateData", "ActivationTime": 0.4, "Strength": 0.5 } ] }
#include "KeltoGameDataTypes/Enums.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/AnimatorController.h"

namespace battle
{
class HeroBarracksView;
class IEntityView;

// Base class of behaviours for units in battle. Effects and trails also work for heroes in menus.
class FigureStateBehaviour : public engine::StateBehaviour
{
  protected:
    void FindView(const engine::Animator& animator);
    const TransformMarker* FindMarker(data::EntityMarkers marker) const; // null without a view

    Ref<IEntityView> _entity;
    Ref<HeroBarracksView> _menuModel;
};

class CamShakeStateData : public FigureStateBehaviour
{
    REFLECTED(CamShakeStateData)
  public:
    void OnEnter(engine::Animator& animator) override;
    void OnStep(engine::Animator& animator, float normalizedTime) override;

  private:
    float ActivationTime = 0;
    float Strength = 1;
    bool _eventFired = false;
};

class AnimationVfxStateData : public FigureStateBehaviour
{
    REFLECTED(AnimationVfxStateData)
  public:
    void OnEnter(engine::Animator& animator) override;
    void OnStep(engine::Animator& animator, float normalizedTime) override;
    void OnExit(engine::Animator& animator) override; // if the state was too short, its effect begins now
    void OnDisabled(engine::Animator& animator) override;

  private:
    void Start();
    Quat RotationOf(data::Orientation orientation, const TransformMarker& bone) const;

    float ActivationTime = 0;
    std::string VfxAddress;
    float Delay = 0;    // seconds
    float Duration = 5; // seconds
    bool DestroyOnStateExit = false;
    bool DestroyOnHostDestroyed = false; // in menus, the effect is always destroyed
    bool PersistLevelRestart = false;
    data::EntityMarkers TargetBoneMarker = data::EntityMarkers::HitLocation;
    bool TrackBonePosition = false;
    Vec3 Offset;
    data::Orientation OffsetOrientation{};
    bool TrackBoneRotation = false;
    data::Orientation RotationOrientation{};

    bool _hasStarted = false;
    VfxId _vfx;
};

class WeaponTrailAnimationStateData : public FigureStateBehaviour
{
    REFLECTED(WeaponTrailAnimationStateData)
  public:
    void OnEnter(engine::Animator& animator) override;
    void OnStep(engine::Animator& animator, float normalizedTime) override;
    void OnExit(engine::Animator& animator) override;
    void OnDisabled(engine::Animator& animator) override { OnExit(animator); }

  private:
    enum class TrailPhases
    {
        Waiting,
        Active,
        Ending
    };

    void StartTrail();
    void EndTrail();

    std::string VfxAddress;
    data::EntityMarkers WeaponBaseMarker = data::EntityMarkers::WeaponBase;
    data::EntityMarkers WeaponTipMarker = data::EntityMarkers::WeaponTip;
    Vec2 ActiveDuration{0, 1}; // the trail's first and last moment

    TrailPhases _state{};
    VfxId _vfxId;
};
} // namespace battle
