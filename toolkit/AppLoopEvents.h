#pragma once
// Frame and lifecycle events, for code that has no object in the scene:
//
//     AppLoopEvents::OnUpdate::RegisterListener<&BattleClock::OnUpdate>(this);
//
// The events need a source, which `engine->Part<AppLoopEventSource>()` creates.
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Vectors.h"
#include "engine/scene/EnginePart.h"
#include <optional>

namespace AppLoopEvents
{
struct OnUpdate : Event<OnUpdate> // once per frame
{
};

struct OnFixedStep : Event<OnFixedStep> // once for every 20 ms that have passed
{
};

struct OnApplicationFocus : Event<OnApplicationFocus, bool>
{
};

struct OnApplicationFocusGained : Event<OnApplicationFocusGained>
{
};

struct OnApplicationFocusLost : Event<OnApplicationFocusLost>
{
};

struct OnApplicationPause : Event<OnApplicationPause, bool>
{
};

struct OnApplicationQuit : Event<OnApplicationQuit>
{
};
} // namespace AppLoopEvents

// Touches have an id, and a position in pixels from the lower left. Without a touch screen, the mouse is touch 0.
namespace InputEvents
{
struct KeyDownEscape : Event<KeyDownEscape> // also a phone's back button
{
};

struct OnTouchDown : Event<OnTouchDown, int, Vec2>
{
};

struct OnTouchActive : Event<OnTouchActive, int, Vec2> // every frame between down and up
{
};

struct OnTouchUp : Event<OnTouchUp, int, Vec2>
{
};
} // namespace InputEvents

class AppLoopEventSource : public engine::EnginePart
{
  public:
    AppLoopEventSource();

    // When the program last went to the background, and when it last came back. Both survive a restart of the game.
    static inline std::optional<DateTime> LastBackgroundTime, LastResumeTime;

    // Whether the player is elsewhere: in another window or workspace, or away from a locked screen. Nothing but the
    // focus tells all of these.
    bool IsInBackground() const { return _isInBackground; }

    void OnStep(engine::Step) override {}

  private:
    void OnFrame();
    void OnFixed();
    void OnFocus(bool focused);
    void OnPause(bool paused);
    void OnQuit();

    bool _isInBackground = false;
};
