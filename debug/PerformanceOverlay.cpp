#include "debug/PerformanceOverlay.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/world/Quality.h"
#include "shell/OverlayManager.h"
#include "shell/ProfilerService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"

namespace debug
{
REFLECT(FPSDisplay, engine::Component, Field(_fpsText))
REFLECT(DebugCanvasManager, engine::Component, Field(_debugWindow), Field(_fpsDisplay), Field(_qualitySelectedDisplays),
        Method(ToggleDebugWindow), Method(ToggleFPSDisplay), Method(Toggle60FPS), Method(ChangeQualityLevel),
        Method(PopScreen))

// --- the frame rate

void FPSDisplay::OnFrame()
{
    _deltaTime += (MainLoop::UnscaledFrameTime() - _deltaTime) * 0.1;
    if (_deltaTime > 0) SetFPS();
}

void FPSDisplay::SetFPS()
{
    _fpsText->SetText(Format("FPS: {0:00.} ({1:00.0} ms)", 1 / _deltaTime, _deltaTime * 1000));
}

// --- the window

const char* DebugCanvasManager::AdvanceOverlayVisualMode()
{
    const bool hadRate = _fpsDisplay->Active(), hadWindow = _debugWindow->Active();
    ToggleFPSDisplay(!hadWindow);
    ToggleDebugWindow(hadRate && !hadWindow);
    return hadWindow ? "off" : hadRate ? "window" : "fps only";
}

void DebugCanvasManager::ToggleDebugWindow(bool newState)
{
    SetShown(_debugWindow, newState);
}

void DebugCanvasManager::ToggleFPSDisplay(bool newState)
{
    SetShown(_fpsDisplay, newState);
}

void DebugCanvasManager::Toggle60FPS(bool isOn)
{
    engine::Engine::Current()->Part<engine::Quality>().targetFrameRate = isOn ? 60 : 30;
}

void DebugCanvasManager::ChangeQualityLevel(int newQualityLevel)
{
    The<QualitySettingsService>().SetGameplayQualityLevelPreference(static_cast<QualityLevel>(newQualityLevel));
    UpdateQualityLevelUI();
}

void DebugCanvasManager::UpdateQualityLevelUI()
{
    const auto level = The<QualitySettingsService>().GetGameplayQualityLevelPreference();
    for (std::size_t i = 0; i < _qualitySelectedDisplays.size(); i++)
        SetShown(_qualitySelectedDisplays[i], static_cast<QualityLevel>(i) == level);
}

void DebugCanvasManager::PopScreen()
{
    auto& director = The<ScreenDirector>();
    if (director.IndexInAllStacks(director.GetCurrentScreen()) > 0) director.PopScreen().Forget(); // never the last one
}

// --- the command

static Task<DebugResult> Advance()
{
    if (!ProfilerService::AllowProfilerOverlay()) co_return DebugResult{false, "mainMenuShowDebugOption is off"};
    const auto overlay = co_await The<OverlayManager>().ShowAsOverlay("debug-canvas");
    if (!overlay) co_return DebugResult{false, "There is no template for it"};
    co_return DebugResult{true, overlay->Need<DebugCanvasManager>().AdvanceOverlayVisualMode()};
}

static const DebugCommand toggle{"Toggle Performance Overlay",
                                 "Advances the performance overlay state (fps only -> window -> off)", &Advance};
} // namespace debug
