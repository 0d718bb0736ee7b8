#include "toolkit/LocalNotificationsService.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "toolkit/AppLoopEvents.h"
#include <algorithm>

using namespace engine;

REFLECT_ENUM(Permission, NotRequested, Allowed, Denied, DeniedForGood, RequestPending)

static constexpr const char* registeredKey = "HAS_REGISTERED_FOR_LOCAL_NOTIFS";

template <class Part>
static Part& PartOf()
{
    return Engine::Current()->Part<Part>();
}

static void LogPermission(const char* moment)
{
    Logger::Info(moment, Owner::Tag2, {{"Permission", ToText(PartOf<Notifications>().GetPermission())}},
                 ReportingMethod::LocalOnly);
}

LocalNotificationsService::LocalNotificationsService() : _launchData(PartOf<Notifications>().launchData)
{
    CancelAndClearAllLocalNotifications();
    using Self = LocalNotificationsService;
    AppLoopEvents::OnApplicationFocusLost::RegisterListener<&Self::ScheduleAllLocalNotifications>(this);
    AppLoopEvents::OnApplicationQuit::RegisterListener<&Self::ScheduleAllLocalNotifications>(this);
    AppLoopEvents::OnApplicationFocusGained::RegisterListener<&Self::CancelAndClearAllLocalNotifications>(this);
}

// --- permission

void LocalNotificationsService::RegisterForNotifications()
{
    Logger::Verbose("Registering for notifs", Owner::Tag10);
    const auto* channels = AllRows<SO_LocalNotifChannelData>();
    if (!channels) return;
    for (const std::string_view key : channels->GetKeys())
        RegisterForNotificationChannel(std::string(key), static_cast<Importance>(channels->GetItem(key)->Importance));
}

void LocalNotificationsService::RegisterForNotificationChannel(const std::string& channel, Importance importance)
{
    if (std::ranges::find(_channels, channel) != _channels.end()) return;
    _channels.push_back(channel);
    PartOf<Preferences>().Set(registeredKey, 1);
    PartOf<Preferences>().Save();
    LogPermission("Android Notif 1");
    PartOf<Notifications>().AddChannel(channel, importance);
    LogPermission("Android Notif 2");
    AskPlayer().Forget();
}

Task<> LocalNotificationsService::AskPlayer()
{
    co_await PartOf<Notifications>().AwaitAnswer();
    LogPermission("Android Notif 3");
    if (_channels.empty()) co_return; // reset meanwhile, or already refused for another channel
    _hasAuth = PartOf<Notifications>().GetPermission() == Permission::Allowed;
    if (!_hasAuth) _channels.clear(); // the next registration asks again
    NotificationEvents::RegistrationChanged::Fire(_hasAuth);
}

bool LocalNotificationsService::HasRegistered() const
{
    return PartOf<Preferences>().Integer(registeredKey).value_or(0) > 0;
}

void LocalNotificationsService::ResetRegistration()
{
    _channels.clear();
    _hasAuth = false;
    PartOf<Preferences>().Delete(registeredKey);
    PartOf<Preferences>().Save();
    NotificationEvents::RegistrationChanged::Fire(false);
}

// --- scheduling

void LocalNotificationsService::ScheduleAllLocalNotifications()
{
    CancelAndClearAllLocalNotifications();
    if (_hasAuth) OnScheduleNotifications();
}

void LocalNotificationsService::CancelAndClearAllLocalNotifications()
{
    PartOf<Notifications>().CancelAll();
}

bool LocalNotificationsService::ScheduleLocalNotification(DateTime time, std::string title, std::string body,
                                                          std::string data, std::string channel)
{
    if (!_hasAuth)
    {
        Logger::Verbose("Not scheduling notif, because no auth" + title + " " + body, Owner::Tag10);
        return false;
    }
    const TimeSpan left = time.ToUtc() - DateTime::UtcNow();
    if (left <= TimeSpan() || left >= TimeSpan::FromDays(10))
    {
        Logger::Verbose(left <= TimeSpan() ? "Not scheduling notif, because it's in the past"
                                           : "Not scheduling notif because it's too far in the future.",
                        Owner::Tag10,
                        {{"title", title},
                         {"body", body},
                         {"timeServiceUTCNow", std::to_string(TimeService::UTCNow().Ticks())},
                         {"localNow", std::to_string(DateTime::Now().Ticks())},
                         {"localUTCNow", std::to_string(DateTime::UtcNow().Ticks())},
                         {"scheduledTime", std::to_string(time.Ticks())},
                         {"intervalInMinutes", std::to_string(static_cast<int>(left.TotalMinutes()))}});
        return false;
    }
    if (_channels.empty())
    {
        Logger::Warning("Can't schedule local notif", Owner::Tag10, {{"reason", "no channels registered"}});
        return false;
    }
    if (std::ranges::find(_channels, channel) == _channels.end())
    {
        Logger::Warning("Changing local notif channel", Owner::Tag10,
                        {{"original", channel.empty() ? "null" : channel}, {"new", _channels.front()}});
        channel = _channels.front();
    }
    Logger::Verbose("Scheduling notif done - " + title + " " + body, Owner::Tag10);
    PartOf<Notifications>().Schedule(
        {std::move(channel), std::move(title), std::move(body), std::move(data), time.ToUtc()});
    return true;
}
