#pragma once
// Components with which an effect does more than show particles. Add them to its template:
//
//     { "type": "VfxBinder_CamShake", "ShakeDelay": 0.2, "ShakeStrength": 1.5 }
//     { "type": "VfxBinder_Sound", "Sound": "sound-blow", "Volume": 0.5 }                 // the pitch varies a little
//     { "type": "VfxBinder_MultiPosition", "TransformToBind": ["@Bow", "@Target"] }       // an object per position
//     { "type": "VfxBinder_WeaponTrail", "EndFadeDuration": 0.15 }                        // beside a WeaponTrail
#include "battle/client/Positions.h"
#include "battle/visuals/VfxService.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
class Animator;
class ParticleSystem;
} // namespace engine

namespace battle
{
// A requested effect, and where it is shown.
struct VfxData
{
    std::uint32_t id = 0;
    std::string assetAddress;
    std::vector<TargetingInfo> posData; // the main target first
    TargetingInfo dynamicRot;           // may be unset
    Quat staticRot;
    float delay = 0;
    float lifetime = 0;
    TimeUpdateData timeUpdateData;

    Quat GetRotation() const { return dynamicRot.IsValid() ? dynamicRot.GetRotation() : staticRot; }
};

class VfxBinder : public engine::Component
{
    REFLECTED(VfxBinder)
  public:
    virtual void Setup() {} // called once
    virtual void StartBinder(const VfxData&) {}
    virtual void UpdateBinder(const VfxData&, float /*seconds since it appeared*/) {}
    virtual void StartEndTransition() {}
    virtual bool EndTransitionComplete() const { return true; }
    virtual void EndImmediate() {}
};

// A copy of an effect's template, reused for one effect after another. It only moves when its service steps it.
class VisualEffectBinder
{
  public:
    explicit VisualEffectBinder(engine::SceneObject* copy); // hides the copy
    ~VisualEffectBinder();                                  // destroys the copy

    void StartEffect(VfxData& data);
    void ProcessTime(float seconds);
    void SetSeen(bool isSeen); // an effect that is still delayed stays hidden

    // Call this after everything has moved. Returns false once the effect is over.
    bool LateStep();
    void StartEndTransition();
    void EndImmediate();

  private:
    enum class VisualEffectStates
    {
        Sleeping,
        Active,
        EndTransition
    };

    bool IsWaiting() const { return _elapsedTime <= 0; }
    void Place();

    Ref<engine::SceneObject> _copy;
    std::vector<Ref<engine::ParticleSystem>> _particleSystems;
    std::vector<Ref<engine::Animator>> _animators;
    std::vector<Ref<VfxBinder>> _binders;
    VfxData* _data = nullptr; // null while the binder sleeps
    VisualEffectStates _state{};
    float _delayTime = 0, _elapsedTime = 0;
    bool _isSeen = true;
};
} // namespace battle
