#pragma once
// Small components for templates.
//
//     { "type": "DelayedInitializer", "child": "@Spinner", "delayInMs": 800 }   shows the spinner when it takes longer
//     { "type": "AnimationReceiver", "event": [ … ] }                           passes on a clip's events
//     { "type": "MoveOutToRootOnLoad" }                                         leaves its parent when it is created
#include "engine/scene/Component.h"
#include "engine/ui/Signal.h"

class DelayedInitializer : public engine::Component
{
    REFLECTED(DelayedInitializer)
  public:
    void OnEnabled() override { StartRoutine(DelayStart()).Forget(); }
    void OnDisabled() override;

  private:
    Task<> DelayStart();

    int _delayInMs = 1500;
    Ref<engine::SceneObject> _child;
};

// No template has it so far.
class AnimationReceiver : public engine::Component
{
    REFLECTED(AnimationReceiver)
  public:
    void OnAnimationEventReceived(const std::string& id) { _event.Fire(id); }

  private:
    engine::Signal<std::string> _event;
};

// No template has it so far.
class MoveOutToRootOnLoad : public engine::Component
{
    REFLECTED(MoveOutToRootOnLoad)
  public:
    void OnCreated() override;
};
