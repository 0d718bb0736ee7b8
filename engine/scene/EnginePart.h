#pragma once
// A part that each engine has once, and that takes its turn in each frame: `Engine::Current()->Part<Textures>()`.
#include "ZorvikCore/Object.h"

namespace engine
{
enum class Step
{
    DeviceEvents,
    Pointer,
    Animation,
    Cameras,
    Layout,
    Drawing
};

class EnginePart : public ::Object
{
  public:
    virtual void OnStep(Step step) = 0;
    virtual void OnClose() {} // the engine closes and all objects are gone, but the part's memory is only freed later
};
} // namespace engine
