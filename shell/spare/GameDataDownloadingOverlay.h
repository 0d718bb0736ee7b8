#pragma once
// Shows how many files of game data have been downloaded, from DownloadProgress.
#include "engine/scene/Component.h"

class ZorvikText;

namespace engine
{
class Slider;
}

class GameDataDownloadingOverlay : public engine::Component, public engine::IFrameStep
{
    REFLECTED(GameDataDownloadingOverlay)
  public:
    void Show();
    void Hide();
    void OnFrame() override;

    static float LerpLoadPercent(float cur, float target); // never goes back, and jumps to the end

  private:
    void OnProgress(int completed, int total);

    Ref<engine::Slider> _loadingSlider;
    Ref<ZorvikText> _loadingText;
    float _targetPercent = 0;
};
