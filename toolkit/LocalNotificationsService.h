#pragma once
// Notifications that reach the player while the game is in the background. They are scheduled each time the game goes
// to the background, and cancelled when it comes back.
//
//     notifications->OnScheduleNotifications = Delegate<void()>::To<&Reminders::Schedule>(this);
//     notifications->RegisterForNotifications();          // asks the player, if the device requires it
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Delegate.h"
#include "engine/device/Notifications.h"

namespace NotificationEvents
{
struct RegistrationChanged : Event<RegistrationChanged, bool /*whether notifications are allowed*/>
{
};
} // namespace NotificationEvents

class LocalNotificationsService : public Service
{
  public:
    LocalNotificationsService();

    Delegate<void()> OnScheduleNotifications;

    // Registers for the channels in the game data. The registration persists across runs.
    void RegisterForNotifications();
    void RegisterForNotificationChannel(const std::string& channel, engine::Importance importance);
    bool HasRegistered() const;
    void ResetRegistration();

    bool HasAuth() const { return _hasAuth; } // whether the player allows notifications
    const std::string& GetLastLaunchedFromNotifData() const { return _launchData; }

    // `time` is local. Returns false, and schedules nothing, unless notifications are allowed and it is within the next
    // ten days. An unknown channel is replaced by the first one.
    bool ScheduleLocalNotification(DateTime time, std::string title, std::string body, std::string data,
                                   std::string channel);
    void ScheduleAllLocalNotifications();
    void CancelAndClearAllLocalNotifications();

  private:
    Task<> AskPlayer();

    std::vector<std::string> _channels; // registered in this run
    std::string _launchData;
    bool _hasAuth = false;
};
