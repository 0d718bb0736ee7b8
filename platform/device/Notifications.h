#pragma once
// Notes that the device shows to the player at a later time, while the game is not in front.
//
//     auto& notifications = engine->Part<Notifications>();
//     notifications.AddChannel("rewards", Importance::High);           // asks the player, where the device wants it
//     if (notifications.GetPermission() == Permission::Allowed)
//         notifications.Schedule({"rewards", "Your energy is back", "The heroes are waiting", "energy", inTwoHours});
//
// A desktop shows them as long as the program runs: none outlives it.
#include "ZorvikCore/DateTime.h"
#include "platform/scene/Engine.h"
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
    std::string channel, title, text;
    std::string data; // for the program that is started by it
    DateTime time;    // local
};

class Notifications : public EnginePart
{
  public:
    struct Channel
    {
        std::string id;
        Importance importance;
    };

    void AddChannel(const std::string& id, Importance importance);
    const std::vector<Channel>& Channels() const { return _channels; }
    Permission GetPermission() const { return _permission; }

    void Schedule(Notification notification);
    const std::vector<Notification>& Scheduled() const { return _scheduled; }
    void CancelAll();

    std::string launchData; // of the one that started the program; often none

    // The device's part, which a test replaces: what the player says, and what shows a note.
    Permission answer = Permission::Allowed;
    std::function<void(const Notification&)> show = &ShowOnDesktop;

    void OnStep(Step step) override;

  private:
    static void ShowOnDesktop(const Notification& notification);

    std::vector<Channel> _channels;
    std::vector<Notification> _scheduled;
    Permission _permission = Permission::NotRequested;
};
} // namespace engine
