// Starts the service for notifications that reach the player while the game is in the background.
#include "ZorvikCore/Json.h"
#include "services/account/AccountService.h"
#include "services/account/LocalNotificationScheduling.h"
#include "shell/EntryPoint.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/LocalNotificationsService.h"

static Task<TaskResult> StartNotifications()
{
    auto* notifications = ServicesManager::Set<LocalNotificationsService>(Make<LocalNotificationsService>());
    notifications->OnScheduleNotifications = &LocalNotificationScheduling::ScheduleNotifications;
    if (EntryPoint::IsFirstLoad()) notifications->ResetRegistration();
    if (notifications->HasRegistered() || The<AccountService>().HasLocalNotificationsAuth())
        notifications->RegisterForNotifications();

    NotificationData launchedBy;
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    const std::string& data = notifications->GetLastLaunchedFromNotifData();
    if (telemetry && !data.empty() && ReadJson(data, launchedBy) && !launchedBy.Id.empty())
        telemetry->Send_launchedfromnotif(launchedBy.Id);
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"LocalNotifications", &StartNotifications, {.after = {"preload"}}};
