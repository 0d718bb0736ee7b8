#pragma once
// What a unit does, as movements of its figure: states of its animator, by the names that all units share.
//
//     driver.UpdateFrameData(UnitAnimDriverData::Of(state.ActivityData));      // a change plays another state
//     driver.Update(secondsOfTheUnit);
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "engine/motion/Animator.h"

namespace battle
{
// An animator that is only stepped by hand.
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

// What a frame says that a unit is doing.
struct UnitAnimDriverData
{
    sim::UnitViewActivityState viewState{};
    data::ActionSlots actionSlot{};
    sim::ActionPhases actionPhase{};
    bool isCrit = false;

    static UnitAnimDriverData Of(const frames::UnitViewActivityDataT& activity);
    static bool HasTransitioned(const UnitAnimDriverData& from, const UnitAnimDriverData& to);
};

// Small moves of a hero who has nothing to do.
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

    void Bind(bool isHero); // to a new unit: what the last one did is forgotten
    void UpdateFrameData(const UnitAnimDriverData& state);
    void Update(float seconds);

  private:
    void NotifyStateChange(const UnitAnimDriverData& state);

    EntityAnimator2& _animator;
    FidgetController _fidgets;
    bool _isHero = false;
    std::optional<UnitAnimDriverData> _curStateTarget;
};

// The state for an activity; nothing where the figure goes on as it is.
struct BoundAnim
{
    engine::NameHash state;
    float blend; // seconds
};
std::optional<BoundAnim> TryGetBoundAnim(const UnitAnimDriverData& activity, bool isHero);
} // namespace battle
