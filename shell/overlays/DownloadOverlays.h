#pragma once
// Overlays that show how far downloads are. They listen also while they are hidden.
#include "engine/scene/Component.h"
#include "shell/LoadingEvents.h"
#include "shell/OverlayManager.h"

class ZorvikText;

namespace engine
{
class Slider;
}

class DownloadOverlay : public engine::Component
{
    REFLECTED(DownloadOverlay)
  public:
    void Show();
    void Hide();
    void SetPercent(float percent); // from 0 to 1

    void OnCreated() override;

  private:
    void OnStatusChanged(const DownloadStatus& status);

    DownloadOverlayType _displayType = DownloadOverlayType::FullScreen;
    Ref<engine::Slider> _slider;
    Ref<ZorvikText> _loadingText, _fileNameText;
};

// How many files of game data have come.
class GameDataDownloadingOverlay : public engine::Component, public engine::IFrameStep
{
    REFLECTED(GameDataDownloadingOverlay)
  public:
    void Show();
    void Hide();
    void OnFrame() override;

    static float LerpLoadPercent(float cur, float target); // never back, and to the end at once

  private:
    void OnProgress(int completed, int total);

    Ref<engine::Slider> _loadingSlider;
    Ref<ZorvikText> _loadingText;
    float _targetPercent = 0;
};
