#include "shell/overlays/DownloadOverlays.h"
#include "ZorvikCore/Format.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"

using engine::Component;

REFLECT_ENUM(DownloadOverlayType, FullScreen, Mini)
REFLECT(DownloadOverlay, Component, Field(_displayType), Field(_slider), Field(_loadingText), Field(_fileNameText))

void DownloadOverlay::OnCreated()
{
    DownloadStatusChanged::RegisterListener<&DownloadOverlay::OnStatusChanged>(this);
    SetPercent(0);
}

void DownloadOverlay::Show()
{
    Host()->SetActive(true);
    SetPercent(0);
}

void DownloadOverlay::Hide()
{
    Host()->SetActive(false);
}

void DownloadOverlay::SetPercent(float percent)
{
    _slider->SetValueSilently(percent);
    _loadingText->SetText(Format("{0} %", static_cast<int>(percent * 100)));
}

void DownloadOverlay::OnStatusChanged(const DownloadStatus& status)
{
    if (status.isPreload != (_displayType == DownloadOverlayType::Mini)) return;
    if (_fileNameText)
        _fileNameText->SetText(status.isDownloadStalled
                                   ? Format("{0} ({1})", status.addressableName, Translate("loading_download_stalled"))
                                   : status.addressableName);
    if (status.totalBytes > 0)
        SetPercent(
            static_cast<float>(static_cast<double>(status.bytesDownloaded) / static_cast<double>(status.totalBytes)));
}
