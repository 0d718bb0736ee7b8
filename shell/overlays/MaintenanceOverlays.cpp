#include "shell/overlays/MaintenanceOverlays.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using engine::Component;

REFLECT(MaintenanceActiveOverlay, Component, Field(_bodyText), Field(_retryButton), Method(OnRetry))
REFLECT(MaintenanceWarningToast, Component, Field(_timerText), Method(Hide))

void MaintenanceActiveOverlay::Init(bool didInterruptGame)
{
    if (!didInterruptGame) return;
    _bodyText->SetText(Translate("desc_maintenance_active_game_interrupted"));
    _retryButton->SetText(Translate("btn_restart")); // a battle that waits below would be lost
}

Task<> MaintenanceActiveOverlay::OnRetry()
{
    return EntryPoint::RestartGameCallback();
}

void MaintenanceWarningToast::Init(DateTime maintenanceStart)
{
    _maintenanceStart = maintenanceStart;
    _countdown.Core()->End();
    _countdown = CountDown();
}

Task<> MaintenanceWarningToast::CountDown()
{
    for (TimeSpan left = _maintenanceStart - TimeService::UTCNow(); left > TimeSpan();
         left = _maintenanceStart - TimeService::UTCNow())
    {
        _timerText->SetText(Format(R"({0:00}:{1:mm\:ss})", static_cast<int>(left.TotalHours()), left));
        co_await Delay(1);
    }
    Hide();
}

void MaintenanceWarningToast::Hide()
{
    The<OverlayManager>().HideMaintenanceWarningToast();
}
