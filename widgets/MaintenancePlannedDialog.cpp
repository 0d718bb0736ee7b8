#include "widgets/MaintenancePlannedDialog.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(MaintenancePlannedDialog, ScreenDialogController, Field(_bodyText))

struct MaintenanceTimes
{
    DateTime start;
    std::optional<DateTime> end;
};

Task<> MaintenancePlannedDialog::Ask(DateTime startTime, std::optional<DateTime> endTime)
{
    return ShowDialogUntilGone("ui-screen-maintenance_planned", MaintenanceTimes{startTime, endTime});
}

Task<> MaintenancePlannedDialog::OnBeginScreen(Any userData)
{
    const auto* times = userData.Get<MaintenanceTimes>();
    std::string duration;
    if (times) _startTime = times->start;
    if (times)
        duration = times->end ? Translate("maintenance_duration_with_end", times->start, *times->end)
                              : Translate("maintenance_duration_no_end", times->start);
    std::string body = Translate("desc_maintenance_planned");
    constexpr std::string_view place = "{{duration}}";
    for (std::size_t at = 0; (at = body.find(place, at)) != std::string::npos; at += duration.size())
        body.replace(at, place.size(), duration);
    _bodyText->SetText(body);
    return DoneTask();
}

void MaintenancePlannedDialog::OnFrame()
{
    if (_isClosing || _startTime == DateTime() || MainLoop::GameTime() - _lastUpdateTime <= 1) return;
    _lastUpdateTime = MainLoop::GameTime();
    if (TimeService::UTCNow() <= _startTime) return;
    _isClosing = true;
    PopDialog(true).Forget();
}
