#pragma once
// Overlays for developers: the frame rate, and a window to try other settings. The command "Toggle Performance Overlay"
// goes from one to the next.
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
    double _deltaTime = 0; // of a frame, smoothed
};

class DebugCanvasManager : public engine::Component
{
    REFLECTED(DebugCanvasManager)
  public:
    void OnStarted() override { UpdateQualityLevelUI(); }

    // Shows the frame rate, then the window too, then nothing.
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
    std::vector<Ref<engine::SceneObject>> _qualitySelectedDisplays; // from the lowest level
};
} // namespace debug
