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
    void Take(const SDL_Event& event);

  private:
    bool _isShortcut = false; // the key just pressed is one: its letter, which may follow, isn't typed
};
} // namespace engine
