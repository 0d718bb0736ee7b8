#pragma once
// Another player of the chat: who he is, and what to do about him.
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
    std::string messageId, roomId; // of what he wrote, for a report
    bool interactable = false;     // he can be reported and blocked
};

class PlayerInfoViewModel : public ViewModel
{
    REFLECTED(PlayerInfoViewModel)
  public:
    void SetModel(const Any& model) override; // a std::shared_ptr<const PlayerInfoModel>
    void OnCreated() override;

    PROPERTY(std::string, AvatarLevel)
    PROPERTY(std::string, AvatarImage)
    PROPERTY(std::string, AvatarName) // as he wrote it: for a plain label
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

    Ref<engine::SceneObject> _panel; // what is told appears above it
    std::shared_ptr<const PlayerInfoModel> _player;
    bool _wasReported = false, _isAsking = false;
};

// About another player; nobody reports or blocks himself.
class PlayerInfoDialog : public ScreenDialogController
{
    REFLECTED(PlayerInfoDialog)
  public:
    static Task<> Show(PlayerInfoJson playerInfo, std::string roomId, std::string messageId, bool interactable);
};

// Those whom he has blocked. Whom he unblocks here stays listed until he closes it.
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
