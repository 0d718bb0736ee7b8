#pragma once
// Overlays for developers: the frame rate, and a window to try out settings. The command "Toggle Performance Overlay"
// cycles through them.
#include "engine/scene/CallIn.h"
#include "engine/scene/Component.h"
#include "shell/QualitySettingsService.h"

class ZorvikText;

namespace debug
{
class FPSDisplay : public engine::Component, public engine::IFrameStep
{
    REFLECTED(FPSDisplay)
  public:
    void OnFrame() override;

  private:
    void SetFPS();

    Ref<ZorvikText> _fpsText;
    double _deltaTime = 0; // smoothed frame time, in seconds
};

class DebugCanvasManager : public engine::Component
{
    REFLECTED(DebugCanvasManager)
  public:
    void OnStarted() override { UpdateQualityLevelUI(); }

    // Switches to the next mode and returns its name: first the frame rate, then the window too, then nothing.
    const char* AdvanceOverlayVisualMode();

    // Called by the window's buttons.
    void ToggleDebugWindow(bool newState);
    void ToggleFPSDisplay(bool newState);
    void Toggle60FPS(bool isOn);
    void ChangeQualityLevel(int newQualityLevel);
    void PopScreen();

  private:
    void UpdateQualityLevelUI();

    Ref<engine::SceneObject> _debugWindow, _fpsDisplay;
    std::vector<Ref<engine::SceneObject>> _qualitySelectedDisplays; // one for each quality level, the lowest first
};
} // namespace debug
