#include "ui/chat/ChatMessages.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "ui/chat/ChatService.h"
#include "ui/chat/ChatTexts.h"
#include "ui/chat/PlayerInfoDialog.h"

namespace chat
{
REFLECT(ChatMessageViewModel, ViewModel, Prop(Message), Prop(Timestamp), Prop(AvatarImage), Prop(AvatarLevel),
        Prop(HasLevel), Prop(RowColor), Prop(LocalUser), Prop(PlayerInfoCommand))
REFLECT(ChatHyperlink, HyperlinkText)

void ChatMessageViewModel::OnCreated()
{
    SetPlayerInfoCommand(
        engine::Command::To<&ChatMessageViewModel::OnPlayerInfo, &ChatMessageViewModel::CanPlayerInfo>(this));
}

void ChatMessageViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _message = model.GetOr(ChatMessage());
    const auto& defs = SO_GameDefs::Current();
    const std::string me = The<AccountService>().GetId();
    SetMessage(_message ? MessageBuilder(*_message) : "");
    ShowAge();
    SetLocalUser(_message && _message->IsFrom(me));
    auto sender = _message ? _message->Sender : nullptr;
    if (LocalUser()) sender = The<PlayerService>().GetPlayerInfo(me); // with the current avatar and level
    SetRowColor(LocalUser() ? defs.CHAT_LOCAL_USER_COLOR : defs.CHAT_USER_COLOR);
    SetAvatarLevel(sender ? std::to_string(std::max(sender->AccountLevel, 1)) : "");
    SetHasLevel(sender != nullptr);
    SetAvatarImage(PlayerService::AvatarAddress(sender ? sender->AccountAvatar.Str() : ""));
    PlayerInfoCommand()->NotifyCanExecuteChanged();
}

void ChatMessageViewModel::ShowAge()
{
    SetTimestamp(_message ? TimestampBuilder(_message->Timestamp) : "");
}

Task<> ChatMessageViewModel::OnPlayerInfo()
{
    if (!_message || !_message->Sender) return DoneTask();
    return PlayerInfoDialog::Show(PlayerInfoJson::FromLookupInfo(*_message->Sender),
                                  The<ChatService>().CurrentGlobalRoomId(), _message->Id, true);
}

float ChatHyperlink::ClickRange() const
{
    return SO_GameDefs::Current().CHAT_HYPERLINK_CLICKABLE_DISTANCE;
}

void ChatHyperlink::HandleLinkId(const std::string& linkId)
{
    if (linkId.starts_with("http")) return HyperlinkText::HandleLinkId(linkId);
    const auto* row = Host()->GetInParents<ChatMessageViewModel>();
    const ChatMessage message = row ? row->Model().GetOr(ChatMessage()) : nullptr;
    if (message) TryHandleLink(linkId, *message);
}
} // namespace chat
