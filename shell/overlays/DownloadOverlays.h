#pragma once
// Overlays that show the progress of downloads. They listen even while they are hidden.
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
