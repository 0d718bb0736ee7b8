#pragma once
// What there is once for each engine, and takes its turn in each frame: `Engine::Current()->Part<Textures>()`.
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
    virtual void OnClose() {} // with the engine, when all objects are gone; memory is freed later
};
} // namespace engine
