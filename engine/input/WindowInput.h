#pragma once
// Tells the Input what the player does in the window, and the program what becomes of the window.
#include "engine/device/Application.h"

union SDL_Event;

namespace engine
{
class WindowInput : public EnginePart
{
  public:
    WindowInput();
    void OnStep(Step step) override;

  private:
    static void Take(const SDL_Event& event);
};
} // namespace engine
