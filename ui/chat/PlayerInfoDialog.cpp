#include "ui/chat/PlayerInfoDialog.h"
#include "services/Mark.h"
#include "services/account/AccountService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/chat/ChatService.h"
#include "widgets/FloatingMessage.h"

using engine::Command;

namespace chat
{
REFLECT(PlayerInfoViewModel, ViewModel, Prop(AvatarLevel), Prop(AvatarImage), Prop(AvatarName), Prop(PowerScore),
        Prop(CanBlock), Prop(CanUnblock), Prop(CanReport), Prop(BlockPlayerCommand), Prop(UnblockPlayerCommand),
        Prop(ReportPlayerCommand), Prop(OpenPlayerInfoCommand), Field(_panel))
REFLECT(PlayerInfoDialog, ScreenDialogController)
REFLECT(ChatBlockedPlayersViewModel, ViewModel, Read(Players), Prop(IsEmpty), Prop(BlockAvailable))
REFLECT(ChatBlockedPlayersDialog, ScreenDialogController)

void PlayerInfoViewModel::OnCreated()
{
    SetBlockPlayerCommand(Command::To<&PlayerInfoViewModel::Block>(this));
    SetUnblockPlayerCommand(Command::To<&PlayerInfoViewModel::Unblock>(this));
    SetReportPlayerCommand(Command::To<&PlayerInfoViewModel::Report>(this));
    SetOpenPlayerInfoCommand(Command::To<&PlayerInfoViewModel::OpenPlayerInfo>(this));
    ChatEvents::PlayerBlockedStatusChanged::RegisterListener<&PlayerInfoViewModel::OnBlockedStatusChanged>(this);
}

void PlayerInfoViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _player = model.GetOr(std::shared_ptr<const PlayerInfoModel>());
    if (!_player) return;
    const PlayerInfoJson& card = _player->playerInfo;
    SetAvatarLevel(std::to_string(std::max(card.level, 1)));
    SetAvatarImage(PlayerService::AvatarAddress(card.avatar));
    SetAvatarName(card.sn + " #" + card.discriminator);
    Refresh();
}

void PlayerInfoViewModel::Refresh()
{
    if (!_player) return;
    const bool isBlocked = The<ChatService>().IsBlocked(_player->playerInfo.aid);
    SetCanBlock(_player->interactable && !isBlocked);
    SetCanUnblock(_player->interactable && isBlocked);
    SetCanReport(_player->interactable && !_player->messageId.empty() && !_wasReported);
}

// Tells the player whether a request succeeded. Buttons don't await it: that would block the others.
Task<> PlayerInfoViewModel::Tell(Task<bool> request, std::string successText, std::string failureText)
{
    const Mark asking(_isAsking);
    const bool succeeded = co_await request;
    FloatingMessage::Show(Host(), succeeded ? successText : failureText, _panel.Get());
}

Task<> PlayerInfoViewModel::Block()
{
    if (_player && !_isAsking)
        Tell(The<ChatService>().BlockPlayer(_player->playerInfo), "chat_player_was_blocked").Forget();
    return DoneTask();
}

Task<> PlayerInfoViewModel::Unblock()
{
    if (_player && !_isAsking)
        Tell(The<ChatService>().UnblockPlayer(_player->playerInfo), "chat_player_was_unblocked").Forget();
    return DoneTask();
}

Task<> PlayerInfoViewModel::Report()
{
    auto& chat = The<ChatService>();
    if (!_player || _isAsking) return DoneTask();
    const char* failureText = chat.MayReport() ? "chat_no_answer" : "chat_too_many_reports";
    Tell(SendReport(chat.ReportPlayer(_player->roomId, _player->messageId)), "chat_player_was_reported", failureText)
        .Forget();
    return DoneTask();
}

// While the dialog is open, a message can be reported only once, unless the report failed.
Task<bool> PlayerInfoViewModel::SendReport(Task<bool> request)
{
    _wasReported = true;
    Refresh();
    _wasReported = co_await request;
    Refresh();
    co_return _wasReported;
}

Task<> PlayerInfoViewModel::OpenPlayerInfo()
{
    return _player ? PlayerInfoDialog::Show(_player->playerInfo, _player->roomId, "", false) : DoneTask();
}

Task<> PlayerInfoDialog::Show(PlayerInfoJson playerInfo, std::string roomId, std::string messageId, bool interactable)
{
    if (The<AccountService>().GetId() == playerInfo.aid) return DoneTask();
    return The<ScreenDirector>().PushDialogWithAddress(
        "ui-screen-player_info", false,
        std::make_shared<const PlayerInfoModel>(PlayerInfoModel{playerInfo, messageId, roomId, interactable}));
}

Task<> ChatBlockedPlayersDialog::Show()
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-blocked_players");
}

Task<> ChatBlockedPlayersDialog::WillBeginScreen(Any)
{
    auto& model = Host()->Need<ChatBlockedPlayersViewModel>();
    const auto& chat = The<ChatService>();
    std::vector<std::shared_ptr<const PlayerInfoModel>> players;
    for (const PlayerInfoJson& player : chat.GetBlockedPlayers())
        players.push_back(
            std::make_shared<PlayerInfoModel>(PlayerInfoModel{.playerInfo = player, .interactable = true}));
    model.SetIsEmpty(players.empty());
    model.Players()->Assign(std::move(players));
    return DoneTask();
}
} // namespace chat
