#pragma once
// Local notifications, which the device shows when they are due, even if the game has ended by then.
//
//     auto& notifications = engine->Part<Notifications>();
//     notifications.AddChannel("rewards", Importance::High);           // asks for permission if the device requires it
//     if (notifications.GetPermission() == Permission::Allowed)
//         notifications.Schedule({"rewards", "Your energy is back", "The heroes are waiting", "energy", inTwoHours});
//
// A desktop shows no notifications for a game that has ended. So the game leaves them in a file and starts the
// `keeper`, another program that calls ShowWhenDue.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Reflect.h"
#include "engine/device/Files.h"
#include <functional>

namespace engine
{
enum class Importance
{
    None,
    Low,
    Default,
    High
};

enum class Permission
{
    NotRequested,
    Allowed,
    Denied,
    DeniedForGood, // the player can't be asked again
    RequestPending
};

struct Notification
{
    RECORD(Notification)
    std::string channel, title, text;
    std::string data; // for the game, if the notification starts it
    DateTime time;    // UTC: local times are ambiguous when summer time ends
};

class Notifications : public EnginePart
{
  public:
    struct Channel
    {
        std::string id;
        Importance importance;
    };

    Notifications(); // loads the notifications that the last run left

    void AddChannel(const std::string& id, Importance importance);
    const std::vector<Channel>& Channels() const { return _channels; }
    Permission GetPermission() const { return _permission; }
    Task<> AwaitAnswer(); // until the player has answered

    void Schedule(Notification notification);
    const std::vector<Notification>& Scheduled() const { return _scheduled; }
    void CancelAll();

    std::string launchData; // of the notification that started the game; usually empty

    // How the device behaves, which a test can replace: the player's answer, and how a notification is shown.
    Permission answer = Permission::Allowed;
    std::function<void(const Notification&)> show = &ShowOnDesktop;

    // The command that starts the keeper. The path of the notifications' file is appended to it.
    std::vector<std::string> keeper;

    // Shows each notification in the file when it is due. Returns after the last, or when the game has started again.
    static void ShowWhenDue(const std::filesystem::path& file, const std::function<void(const Notification&)>& show);

    // Waits until the player opens or dismisses the notification. True if it was opened.
    static bool AskOnDesktop(const Notification& notification);

    void OnStep(Step step) override;
    void OnClose() override;

  private:
    static void ShowOnDesktop(const Notification& notification);

    std::filesystem::path _file;

    std::vector<Channel> _channels;
    std::vector<Notification> _scheduled;
    Permission _permission = Permission::NotRequested;
    Change _answered;
};
} // namespace engine
