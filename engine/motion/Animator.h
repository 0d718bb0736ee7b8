#pragma once
// Plays the states of a controller (AnimatorController.h) on its object and those below.
//
//     { "type": "Animator", "controller": "unit", "manual": true }
//
//     animator->CrossFade("attack", 0.2f);           // a state that it lacks is ignored
//     animator->SetFlag("stunned", true);
//     animator->Step(0.05f);                         // a "manual" animator only moves this way, even while disabled
//
// A disabled animator leaves everything as it last was. After its object was asleep it starts over, but with the states
// and flags set in the meantime.
#include "engine/motion/AnimatorController.h"
#include "engine/motion/Motion.h"
#include "engine/motion/Pose.h"

namespace engine
{
class Animator : public Component, public Moving
{
    REFLECTED(Animator)
  public:
    static constexpr int AnyLayer = -1; // the first layer that has the state

    const Share<AnimatorController>& Controller() const { return _controller; }
    void SetController(Share<AnimatorController> controller);

    bool HasState(NameHash state, int layer = AnyLayer) const { return Find(state, layer) >= 0; }

    // Changes to a state. It is the current one at once, and visible with the next step.
    void Play(NameHash state, float normalizedTime = 0, int layer = AnyLayer);
    void CrossFade(NameHash state, float seconds, int layer = AnyLayer);

    NameHash CurrentState(int layer = 0);
    float NormalizedTime(int layer = 0); // in lengths of the state; grows beyond 1

    void SetFlag(NameHash flag, bool on);
    void SetTrigger(NameHash trigger); // stays set until a transition uses it
    void ResetTrigger(NameHash trigger) { SetFlag(trigger, false); }

    float Speed() const { return _speed; } // 0 stands still, a negative speed runs backwards
    void SetSpeed(float speed) { _speed = speed; }

    bool Manual() const { return _manual; }
    void SetManual(bool manual);

    // Advances by the time, times Speed(). 0 shows pending changes at once. Does nothing while the object is asleep.
    void Step(float seconds);

    bool MoveOn(float seconds) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

  private:
    struct Layer
    {
        int state = -1;
        double time = 0;
        bool isNew = false; // entered since its last step
    };

    struct Flag
    {
        NameHash name;
        bool isOn = false, isTrigger = false;
    };

    int Find(NameHash state, int layer) const;
    bool Prepare();
    void Enter(int state, double time, float blend);
    void StepLayer(std::size_t layer, float seconds);
    const AnimatorController::Way* FindWay(const std::vector<AnimatorController::Way>& ways, const Layer& layer,
                                           bool timePasses) const;
    bool IsOn(NameHash flag) const;
    void Show();

    template <class F>
    void Tell(int state, F&& tell);

    Share<AnimatorController> _controller;
    bool _manual = false;
    float _speed = 1;

    std::optional<Pose> _pose;
    std::vector<AnimatorController::OwnedBehaviour> _behaviours;
    std::vector<Layer> _layers;
    std::vector<Flag> _flags;
    float _blended = 0, _blendLength = 0;
    bool _isStale = true; // something to show even if no time passes
    std::uint32_t _sleeps = 0;
};
} // namespace engine
