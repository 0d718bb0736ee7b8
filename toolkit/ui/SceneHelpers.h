#pragma once
// Shows an object, such as a spinner, after a delay:
//
//     { "type": "DelayedInitializer", "child": "@Spinner", "delayInMs": 800 }
#include "engine/scene/Component.h"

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
