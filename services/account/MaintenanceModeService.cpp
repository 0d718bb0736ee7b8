#include "services/account/MaintenanceModeService.h"
#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/above/IDialogs.h"
#include "services/above/IMaintenanceOverlay.h"
#include "toolkit/screens/ScreenDirector.h"

static const LoadsAtStart<&MaintenanceModeService::StartupCheckPlannedMaintenance> loads{
    "MaintenanceService-check_planned"};

MaintenanceModeService::MaintenanceModeService()
{
    ServicesManager::Share<net::IMaintenance>(this);
}

Task<TaskResult> MaintenanceModeService::StartupCheckPlannedMaintenance(Ref<net::ServerCommunicator> server)
{
    OnCheckPlannedMaintenanceResponse(*co_await server->CheckForPlannedMaintenance());
    if (IsMaintenanceActive()) ShowMaintenanceActive(false);
    KeepAsking().Forget();
    KeepLooking().Forget();
    co_return TaskResult::Success();
}

static std::optional<DateTime> ReadSeconds(std::int64_t unixSeconds)
{
    return unixSeconds ? std::optional(DateTime::FromUnixSeconds(unixSeconds)) : std::nullopt;
}

void MaintenanceModeService::OnCheckPlannedMaintenanceResponse(const gamemsg::CheckPlannedMaintenanceResponseT& reply)
{
    const auto begin = _beginTime;
    _isMaintenancePlanned = reply.PlannedMaintenance;
    _beginTime = ReadSeconds(reply.BeginTime);
    _endTime = ReadSeconds(reply.EndTime);
    _noticeBeginTime = ReadSeconds(reply.NoticeStartTime);
    if (_hasShownWarning && !(_isMaintenancePlanned && _beginTime == begin)) TakeWarningBack();
}

Task<> MaintenanceModeService::KeepAsking()
{
    for (;;)
    {
        co_await GameDelay(30);
        const auto reply = The<net::ServerCommunicator>().CheckForPlannedMaintenance();
        co_await WhenAny(reply); // there is no reply while the player switches accounts
        if (reply.IsDone()) OnCheckPlannedMaintenanceResponse(*reply.Get());
    }
}

Task<> MaintenanceModeService::KeepLooking()
{
    for (;; co_await GameDelay(1))
    {
        const DateTime now = TimeService::UTCNow();
        const bool isActive = IsMaintenanceActive(now);
        if (isActive && !_isShowingMaintenanceActive) ShowMaintenanceActive(true);
        if (!isActive && _isShowingMaintenanceActive) HideMaintenanceActive();
        if (ShouldShowMaintenanceWarning(now)) ShowMaintenanceWarning().Forget();
        if (_hasShownWarning && now > _endTime.value_or(DateTime::Max())) _hasShownWarning = false;
    }
}

bool MaintenanceModeService::IsMaintenanceActive() const
{
    return IsMaintenanceActive(TimeService::UTCNow());
}

bool MaintenanceModeService::IsMaintenanceActive(DateTime now) const
{
    return _isMaintenancePlanned && now >= _beginTime.value_or(DateTime()) && now < _endTime.value_or(DateTime::Max());
}

void MaintenanceModeService::ShowMaintenanceActive(bool didInterruptGame)
{
    _isShowingMaintenanceActive = true;
    if (auto* overlay = ServicesManager::Get<IMaintenanceOverlay>()) overlay->Show(didInterruptGame);
}

void MaintenanceModeService::HideMaintenanceActive()
{
    _isShowingMaintenanceActive = false;
    if (auto* overlay = ServicesManager::Get<IMaintenanceOverlay>()) overlay->Hide();
}

// In a battle, the warning waits until a dialog is open, or the battle is over.
bool MaintenanceModeService::ShouldShowMaintenanceWarning(DateTime now) const
{
    if (_hasShownWarning || !_isMaintenancePlanned || !_beginTime || now >= *_beginTime ||
        now < _noticeBeginTime.value_or(DateTime()))
        return false;
    const auto& director = The<ScreenDirector>();
    if (director.GetCurrentScreenKey() == "level") return !director.GetCurrentDialogKey().empty();
    return director.IsScreenOrDialogInStack("ui-screen-home") && !director.IsLoadingScreenOrDialog();
}

Task<> MaintenanceModeService::ShowMaintenanceWarning()
{
    _hasShownWarning = true;
    const DateTime begin = *_beginTime;
    if (auto* dialogs = ServicesManager::Get<IDialogs>()) co_await dialogs->ShowPlannedMaintenance(begin, _endTime);
    auto* overlay = ServicesManager::Get<IMaintenanceOverlay>();
    if (overlay && _hasShownWarning && _beginTime == begin) overlay->Warn(begin);
}

// Called when the maintenance was cancelled or rescheduled.
void MaintenanceModeService::TakeWarningBack()
{
    _hasShownWarning = false;
    if (auto* overlay = ServicesManager::Get<IMaintenanceOverlay>()) overlay->EndWarning();
}
