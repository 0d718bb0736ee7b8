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
    OnUpdate::Fire();
    if (ZorvikInput::GetKeyDown(engine::Key::Back)) InputEvents::KeyDownEscape::Fire();
}

void AppLoopEventSource::OnFixed()
{
    OnFixedStep::Fire();
}

void AppLoopEventSource::OnFocus(bool focused)
{
    if (focused) _isPaused = false; // since a window that returns maximized isn't reported as restored
    OnApplicationFocus::Fire(focused);
    (focused ? LastResumeTime : LastBackgroundTime) = DateTime::UtcNow();
    focused ? OnApplicationFocusGained::Fire() : OnApplicationFocusLost::Fire();
}

void AppLoopEventSource::OnPause(bool paused)
{
    _isPaused = paused;
    OnApplicationPause::Fire(paused);
}

void AppLoopEventSource::OnQuit()
{
    OnApplicationQuit::Fire();
}
