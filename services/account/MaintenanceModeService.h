#pragma once
// Warns the player before the servers close for maintenance, without interrupting a battle, and covers the whole game
// with an overlay while they are closed.
#include "ZorvikCore/DateTime.h"
#include "net/above/IMaintenance.h"
#include "services/GameService.h"
#include <optional>

namespace gamemsg
{
struct CheckPlannedMaintenanceResponseT;
}

class MaintenanceModeService : public GameService, public net::IMaintenance
{
  public:
    MaintenanceModeService();

    Task<TaskResult> StartupCheckPlannedMaintenance(Ref<net::ServerCommunicator> server);

    bool IsMaintenanceActive() const override;
    void ShowMaintenanceActive(bool didInterruptGame) override;

  private:
    bool IsMaintenanceActive(DateTime now) const;
    bool ShouldShowMaintenanceWarning(DateTime now) const;
    void OnCheckPlannedMaintenanceResponse(const gamemsg::CheckPlannedMaintenanceResponseT& reply);
    Task<> KeepAsking();
    Task<> KeepLooking();
    void HideMaintenanceActive();
    Task<> ShowMaintenanceWarning();
    void TakeWarningBack();

    bool _isMaintenancePlanned = false;
    std::optional<DateTime> _beginTime, _endTime, _noticeBeginTime; // without an end, it lasts until further notice
    bool _hasShownWarning = false;
    bool _isShowingMaintenanceActive = false;
};
