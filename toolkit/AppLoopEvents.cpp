#include "toolkit/AppLoopEvents.h"
#include "engine/device/Application.h"
#include "toolkit/ZorvikInput.h"

using namespace AppLoopEvents;

AppLoopEventSource::AppLoopEventSource()
{
    engine::FrameEvent::RegisterListener<&AppLoopEventSource::OnFrame>(this);
    engine::FixedStepEvent::RegisterListener<&AppLoopEventSource::OnFixed>(this);
    engine::FocusChanged::RegisterListener<&AppLoopEventSource::OnFocus>(this);
    engine::PauseChanged::RegisterListener<&AppLoopEventSource::OnPause>(this);
    engine::QuitRequested::RegisterListener<&AppLoopEventSource::OnQuit>(this);
}

void AppLoopEventSource::OnFrame()
{
    if (ZorvikInput::GetMouseButtonDown(0)) _isInBackground = false; // where no window manager gives the focus back
    OnUpdate::Fire();
    if (ZorvikInput::GetKeyDown(engine::Key::Back)) InputEvents::KeyDownEscape::Fire();
}

void AppLoopEventSource::OnFixed()
{
    OnFixedStep::Fire();
}

void AppLoopEventSource::OnFocus(bool focused)
{
    _isInBackground = !focused;
    OnApplicationFocus::Fire(focused);
    (focused ? LastResumeTime : LastBackgroundTime) = DateTime::UtcNow();
    focused ? OnApplicationFocusGained::Fire() : OnApplicationFocusLost::Fire();
}

void AppLoopEventSource::OnPause(bool paused)
{
    OnApplicationPause::Fire(paused);
}

void AppLoopEventSource::OnQuit()
{
    OnApplicationQuit::Fire();
}
