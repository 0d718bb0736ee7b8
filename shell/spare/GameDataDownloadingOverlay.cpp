#include "shell/spare/GameDataDownloadingOverlay.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/ui/ZorvikText.h"

REFLECT(GameDataDownloadingOverlay, engine::Component, Field(_loadingSlider), Field(_loadingText))

void GameDataDownloadingOverlay::Show()
{
    Host()->SetActive(true);
    _targetPercent = 0;
    _loadingSlider->SetValueSilently(0);
    _loadingText->SetText(Translate("downloading_gamedata_checking"));
    DownloadProgress::RegisterListener<&GameDataDownloadingOverlay::OnProgress>(this);
}

void GameDataDownloadingOverlay::Hide()
{
    DownloadProgress::UnregisterListener<&GameDataDownloadingOverlay::OnProgress>(this);
    Host()->SetActive(false);
}

void GameDataDownloadingOverlay::OnProgress(int completed, int total)
{
    if (total > 0) _targetPercent = static_cast<float>(completed) / static_cast<float>(total);
    std::string text;
    if (The<LocalizationService>().GetFormattedString("downloading_gamedata_progress", text, {completed, total}))
        _loadingText->SetText(std::move(text));
}

void GameDataDownloadingOverlay::OnFrame()
{
    if (auto* slider = _loadingSlider.Get()) slider->SetValueSilently(LerpLoadPercent(slider->Value(), _targetPercent));
}

float GameDataDownloadingOverlay::LerpLoadPercent(float cur, float target)
{
    return target >= 1 ? 1 : std::max(cur, target);
}
