#pragma once
// Knows when the servers close for maintenance: warns the player in time, though never in the middle of a battle, and
// keeps the overlay above everything while they are closed.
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
    std::optional<DateTime> _beginTime, _endTime, _noticeBeginTime; // without an end: until further notice
    bool _hasShownWarning = false;
    bool _isShowingMaintenanceActive = false;
};
