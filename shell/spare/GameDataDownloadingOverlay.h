#pragma once
// Tells how many files of game data have come, as DownloadProgress does.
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

    static float LerpLoadPercent(float cur, float target); // never back, and to the end at once

  private:
    void OnProgress(int completed, int total);

    Ref<engine::Slider> _loadingSlider;
    Ref<ZorvikText> _loadingText;
    float _targetPercent = 0;
};
