#include "shell/OverlayManager.h"
#include "engine/scene/SceneObject.h"

OverlayManager::OverlayManager()
{
    ServicesManager::Share<net::IOverlays>(this);
    ServicesManager::Share<IMaintenanceOverlay>(this);
}

void OverlayManager::OnDestroy()
{
    _overlays.clear();
}

Task<> OverlayManager::ShowSplashOverlay()
{
    return DoneTask();
}

Task<> OverlayManager::ShowLoadingOverlay(bool)
{
    return DoneTask();
}

bool OverlayManager::IsShowingLoadingOverlay() const
{
    return false;
}

void OverlayManager::RequestHideLoadingOverlay() {}

Task<> OverlayManager::ShowDownloadOverlay(DownloadOverlayType)
{
    return DoneTask();
}

void OverlayManager::HideDownloadOverlay(DownloadOverlayType) {}

Task<> OverlayManager::ShowStartupOverlay()
{
    return DoneTask();
}

void OverlayManager::HideStartupOverlay() {}

Task<> OverlayManager::ShowErrorDialogAsync(std::string, std::string, Action, Action, std::string, std::string)
{
    return DoneTask();
}

void OverlayManager::ShowErrorDialog(std::string, std::string, Action, Action, std::string, std::string) {}

void OverlayManager::ShowErrorDialog(const net::ErrorDialog&) {}

void OverlayManager::HideNetworkError() {}

void OverlayManager::ShowGenericErrorDialog() {}

Task<> OverlayManager::ShowDownloadFailed(std::string)
{
    return DoneTask();
}

Task<bool> OverlayManager::ShowDiskSpaceWarning(int, int)
{
    return DoneTask(true);
}

void OverlayManager::ShowUpdateRequired(const std::string&, const std::string&, bool) {}

Task<> OverlayManager::ShowSessionResumeOverlay()
{
    return DoneTask();
}

void OverlayManager::HideSessionResumeOverlay() {}

Task<> OverlayManager::ShowMaintenanceActiveOverlay(bool)
{
    return DoneTask();
}

void OverlayManager::HideMaintenanceActiveOverlay() {}

Task<> OverlayManager::ShowMaintenanceWarningToast(DateTime)
{
    return DoneTask();
}

void OverlayManager::HideMaintenanceWarningToast() {}

void OverlayManager::PreloadWipeTransition() {}

void OverlayManager::ShowWipeTransitionOverlay(Delegate<void()> onFullyBlack)
{
    onFullyBlack();
}

Task<> OverlayManager::TryActivateNftOverlay(net::MetadataType, std::string)
{
    return DoneTask();
}

Task<OverlayManager::Overlay> OverlayManager::CacheOverlay(std::string)
{
    return DoneTask(Overlay());
}

Task<OverlayManager::Overlay> OverlayManager::ShowAsOverlay(std::string)
{
    return DoneTask(Overlay());
}

Task<> OverlayManager::HideOverlay(std::string, bool)
{
    return DoneTask();
}

Task<bool> OverlayManager::Confirm(const std::string&, const std::string&)
{
    return DoneTask(false);
}
