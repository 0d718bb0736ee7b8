#pragma once
// Notes that the device shows to the player at a later time, while the game is not in front.
//
//     auto& notifications = engine->Part<Notifications>();
//     notifications.AddChannel("rewards", Importance::High);           // asks the player, where the device wants it
//     if (notifications.GetPermission() == Permission::Allowed)
//         notifications.Schedule({"rewards", "Your energy is back", "The heroes are waiting", "energy", inTwoHours});
//
// A desktop wouldn't show notes when the game has ended. So the game leaves them in a file and starts the `keeper`,
// another program that calls ShowWhenDue.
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
    std::string data; // for the game, if the note starts it
    DateTime time;    // UTC: readings of the local clock come twice when summer time ends
};

class Notifications : public EnginePart
{
  public:
    struct Channel
    {
        std::string id;
        Importance importance;
    };

    Notifications(); // with the notes that the last run has left

    void AddChannel(const std::string& id, Importance importance);
    const std::vector<Channel>& Channels() const { return _channels; }
    Permission GetPermission() const { return _permission; }
    Task<> AwaitAnswer(); // until the player has answered

    void Schedule(Notification notification);
    const std::vector<Notification>& Scheduled() const { return _scheduled; }
    void CancelAll();

    std::string launchData; // of the note that started the game; often none

    // The device's part, which a test replaces: what the player says, and what shows a note.
    Permission answer = Permission::Allowed;
    std::function<void(const Notification&)> show = &ShowOnDesktop;

    // A command, to which the file's path is added.
    std::vector<std::string> keeper;

    // Shows the notes in the file when their time comes. Returns after the last, or when the game has taken them back.
    static void ShowWhenDue(const std::filesystem::path& file, const std::function<void(const Notification&)>& show);

    // Waits until the player has chosen or dismissed the note. True if it was chosen.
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
