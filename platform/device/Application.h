#pragma once
// What becomes of the program, as the device tells it, and as a test may tell it by firing the same events.
#include "platform/scene/Engine.h"

namespace engine
{
struct FocusChanged : Event<FocusChanged, bool> // it came to the front, or left it
{
};

struct PauseChanged : Event<PauseChanged, bool> // true while nobody can see it
{
};

struct QuitRequested : Event<QuitRequested> // the player closes it, or the game itself wants to end
{
};

struct MemoryIsLow : Event<MemoryIsLow>
{
};

// Addresses with the game's own scheme, by which other programs call it.
struct AppLinkOpened : Event<AppLinkOpened, const std::string&> // while it runs
{
};

class AppLinks : public EnginePart
{
  public:
    std::string atLaunch; // with which the program was started; often none

    void OnStep(Step) override {}
};
} // namespace engine
