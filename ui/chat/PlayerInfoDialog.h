#pragma once
// The profile of another player in the chat, with buttons to report or block them.
//
//     PlayerInfoDialog::Show(PlayerInfoJson::FromLookupInfo(*message->Sender), roomId, message->Id, true).Forget();
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/chat/ChatBackend.h"

namespace chat
{
struct PlayerInfoModel
{
    PlayerInfoJson playerInfo;
    std::string messageId, roomId; // of the player's message, for a report
    bool interactable = false;     // the player can be reported and blocked
};

class PlayerInfoViewModel : public ViewModel
{
    REFLECTED(PlayerInfoViewModel)
  public:
    void SetModel(const Any& model) override; // takes a std::shared_ptr<const PlayerInfoModel>
    void OnCreated() override;

    PROPERTY(std::string, AvatarLevel)
    PROPERTY(std::string, AvatarImage)
    PROPERTY(std::string, AvatarName) // as the player typed it: only for labels without markup
    PROPERTY(int, PowerScore)
    PROPERTY(bool, CanBlock)
    PROPERTY(bool, CanUnblock)
    PROPERTY(bool, CanReport)
    PROPERTY(std::shared_ptr<engine::Command>, BlockPlayerCommand)
    PROPERTY(std::shared_ptr<engine::Command>, UnblockPlayerCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ReportPlayerCommand)
    PROPERTY(std::shared_ptr<engine::Command>, OpenPlayerInfoCommand)

  private:
    void Refresh();
    void OnBlockedStatusChanged(const std::set<std::string>&, const std::set<std::string>&) { Refresh(); }
    Task<> Block();
    Task<> Unblock();
    Task<> Report();
    Task<> OpenPlayerInfo();
    Task<bool> SendReport(Task<bool> request);
    Task<> Tell(Task<bool> request, std::string successText, std::string failureText = "chat_no_answer");

    Ref<engine::SceneObject> _panel; // floating messages appear above it
    std::shared_ptr<const PlayerInfoModel> _player;
    bool _wasReported = false, _isAsking = false;
};

// Only opens for other players: nobody can report or block themselves.
class PlayerInfoDialog : public ScreenDialogController
{
    REFLECTED(PlayerInfoDialog)
  public:
    static Task<> Show(PlayerInfoJson playerInfo, std::string roomId, std::string messageId, bool interactable);
};

// The blocked players. Those unblocked here stay listed until the dialog closes.
class ChatBlockedPlayersViewModel : public ViewModel
{
    REFLECTED(ChatBlockedPlayersViewModel)
  public:
    LIST_PROPERTY(std::shared_ptr<const PlayerInfoModel>, Players)
    PROPERTY(bool, IsEmpty)
    PROPERTY(bool, BlockAvailable, true)
};

class ChatBlockedPlayersDialog : public ScreenDialogController
{
    REFLECTED(ChatBlockedPlayersDialog)
  public:
    static Task<> Show();

    Task<> WillBeginScreen(Any userData) override;
};
} // namespace chat
