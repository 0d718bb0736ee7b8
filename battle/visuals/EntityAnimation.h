#pragma once
// Animates a unit's figure to match what the unit does. The names of the animator's states are fixed.
//
//     driver.UpdateFrameData(UnitAnimDriverData::Of(state.ActivityData));      // a change plays another state
//     driver.Update(secondsOfTheUnit);
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "engine/motion/Animator.h"

namespace battle
{
// Wraps an animator, which then only moves when Update is called.
class EntityAnimator2
{
  public:
    explicit EntityAnimator2(engine::Animator* animator);

    void Update(float seconds);
    void PlayAnimation(engine::NameHash state, float blendIn); // an unknown state is ignored
    bool IsInState(engine::NameHash state) const { return GetActiveState() == state; }
    engine::NameHash GetActiveState() const;
    void SetBool(engine::NameHash flag, bool isOn);
    void SetTrigger(engine::NameHash trigger);
    void ResetTrigger(engine::NameHash trigger) { SetBool(trigger, false); }
    void SetAnimMorphSpeed(float factor) { _animMorphSpeedMult = std::max(0.0f, factor); }

  private:
    Ref<engine::Animator> _animator;
    float _animMorphSpeedMult = 1;
};

// A unit's activity, according to a frame.
struct UnitAnimDriverData
{
    sim::UnitViewActivityState viewState{};
    data::ActionSlots actionSlot{};
    sim::ActionPhases actionPhase{};
    bool isCrit = false;

    static UnitAnimDriverData Of(const frames::UnitViewActivityDataT& activity);
    static bool HasTransitioned(const UnitAnimDriverData& from, const UnitAnimDriverData& to);
};

// Lets an idle hero fidget now and then.
class FidgetController
{
  public:
    explicit FidgetController(EntityAnimator2& animator) : _animator(animator) { Reset(); }

    void Reset();
    void UpdateActivity(float seconds);
    void NotifyStateChange(const UnitAnimDriverData& state);

  private:
    enum class FidgetStates
    {
        WaitingForNextFidget,
        FidgetTriggerSet,
        FidgetActive
    };

    void WaitForNext();
    void ResetFidgetTriggers();

    EntityAnimator2& _animator;
    FidgetStates _state{};
    float _timeSinceLastFidget = 0, _fidgetInterval = 0; // seconds
    std::size_t _fidgetMixupCounter = 0;
};

class GameplayAnimDriver
{
  public:
    explicit GameplayAnimDriver(EntityAnimator2& animator) : _animator(animator), _fidgets(animator) {}

    void Bind(bool isHero); // call this for a new unit: forgets the previous one's activity
    void UpdateFrameData(const UnitAnimDriverData& state);
    void Update(float seconds);

  private:
    void NotifyStateChange(const UnitAnimDriverData& state);

    EntityAnimator2& _animator;
    FidgetController _fidgets;
    bool _isHero = false;
    std::optional<UnitAnimDriverData> _curStateTarget;
};

// The animator state that shows an activity. TryGetBoundAnim returns std::nullopt if the current state goes on.
struct BoundAnim
{
    engine::NameHash state;
    float blend; // seconds
};
std::optional<BoundAnim> TryGetBoundAnim(const UnitAnimDriverData& activity, bool isHero);
} // namespace battle
