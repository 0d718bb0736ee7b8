#pragma once
// Animates a figure outside battles: plays states of its animator by name, plays its death, and finds its bones. Units
// of a battle are animated by their GameplayAnimDriver.
//
//     { "type": "EntityAnimator", "AutoBlendDuration": 0.1, "DisableOnDeath": ["@Root/Look"] }
#include "battle/visuals/Figure.h"
#include <initializer_list>

namespace battle
{
class EntityAnimator : public engine::Component
{
    REFLECTED(EntityAnimator)
  public:
    void OnCreated() override;

    // States that the animator lacks are ignored.
    void PlayAnimation(engine::NameHash state, float blendIn);
    int TryPlayAnimation(std::initializer_list<engine::NameHash> states); // plays the first; returns its index, or -1
    void PlayLevelUpAnim();
    void PlayDeathSequence();
    void Reset();

    bool IsInState(engine::NameHash state) const { return GetActiveState() == state; }
    bool IsInIdle() const { return IsInState("barracks_idle") || IsInState("battle_idle"); }
    bool InAttackAnim() const { return IsInState("attack") || IsInState("crit"); }
    engine::NameHash GetActiveState() const;
    engine::NameHash GetSpecialActionPrepHash(bool isBuffered, bool isCrit, engine::NameHash prep,
                                              engine::NameHash execute, engine::NameHash crit) const;

    void SetTrigger(engine::NameHash trigger);
    void ResetTrigger(engine::NameHash trigger) { SetBool(trigger, false); }
    void SetBool(engine::NameHash flag, bool isOn);
    void SetAnimMorphSpeed(float factor); // can slow the animator down, not speed it up

    const TransformMarker& GetEntityMarker(data::EntityMarkers marker) const { return _bones.GetEntityMarker(marker); }
    void ExpireTransformMarkers() { _bones.ExitPlay(); }
    void RefreshTransformMarkers() { _bones.EnterPlay(); }

    EntityMaterialController& GetMatController() { return _matController; }
    const std::vector<EmbeddedVfxLink>& GetEmbeddedVfx() const { return _embeddedVfx; }

    float AutoBlendDuration = 0.2f; // seconds
    UnitDeathSizes DeathSize = UnitDeathSizes::Small;
    float DeathVfxDelay = 0; // seconds
    std::vector<Ref<engine::SceneObject>> DisableOnDeath;

  private:
    bool HasState(engine::NameHash state) const;

    FadeSettings _fades;
    std::vector<EmbeddedVfxLink> _embeddedVfx;

    Ref<engine::Animator> _animator;
    BoneMapper _bones;
    EntityMaterialController _matController;
};
} // namespace battle
