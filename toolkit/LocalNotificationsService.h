#pragma once
// Notes that reach the player while the game is away. Whenever the game leaves the front, all notes are scheduled anew,
// and when it comes back they are gone.
//
//     notifications->OnScheduleNotifications = Delegate<void()>::To<&Reminders::Schedule>(this);
//     notifications->RegisterForNotifications();          // asks the player, where the device wants it
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Delegate.h"
#include "engine/device/Notifications.h"

namespace NotificationEvents
{
struct RegistrationChanged : Event<RegistrationChanged, bool /*whether notes may be shown*/>
{
};
} // namespace NotificationEvents

class LocalNotificationsService : public Service
{
  public:
    LocalNotificationsService();

    Delegate<void()> OnScheduleNotifications;

    // Registers for the channels of the game data. The registration lasts for later runs.
    void RegisterForNotifications();
    void RegisterForNotificationChannel(const std::string& channel, engine::Importance importance);
    bool HasRegistered() const;
    void ResetRegistration();

    bool HasAuth() const { return _hasAuth; } // the player allows notes
    const std::string& GetLastLaunchedFromNotifData() const { return _launchData; }

    // `time` is local, and within the next ten days; else nothing is scheduled, and the answer is false. A channel that
    // isn't there is replaced by the first one.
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
