#pragma once
// Tells the Input what the player does in the window, and the program what becomes of the window.
#include "platform/scene/Engine.h"

union SDL_Event;

namespace engine
{
struct QuitRequested : Event<QuitRequested> // the window was closed
{
};

struct FocusChanged : Event<FocusChanged, bool> // the program came to the front, or left it
{
};

class WindowInput : public EnginePart
{
  public:
    WindowInput();
    void OnStep(Step step) override;

  private:
    static void Take(const SDL_Event& event);
};
} // namespace engine
