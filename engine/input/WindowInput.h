#pragma once
// Forwards the window's events: the player's input to the Input part, the rest to the program.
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
