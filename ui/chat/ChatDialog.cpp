#include "ui/chat/ChatDialog.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/Engine.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "services/GameDefs.h"
#include "services/account/FeatureUnlocks.h"
#include "services/campaigns/WorldService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "toolkit/ui/lists/GridBinding.h"
#include "ui/chat/ChatMessages.h"
#include "ui/chat/ChatService.h"
#include "ui/chat/ChatSettingsDialog.h"
#include "ui/chat/ChatTexts.h"
#include "widgets/FloatingMessage.h"
#include "widgets/GenericDialog.h"
#include "widgets/URLHelper.h"

using namespace engine;

namespace chat
{
REFLECT(ChatViewModel, ViewModel, Read(Messages), Prop(StickyMessage), Prop(HasStickyMessage), Prop(IsEmpty),
        Prop(IsBanned), Prop(BanMessage), Prop(SettingsCommand), Prop(ContactSupportCommand))
REFLECT(ChatView, UIViewBase, Field(_scroll), Field(_eventTemplate), Field(_input), Method(OnSend), Method(OnSubmit))
REFLECT(ChatDialog, ScreenDialogController)
REFLECT(ChatSimpleView, Component, Field(_text), Field(_parts), Field(_banned), Field(_offsetFromBottom),
        Method(OnPressed))

static Task<> ContactSupport()
{
    co_await URLHelper::Open(SO_GameDefs::Current().SUPPORT_URL);
}

void ChatViewModel::OnCreated()
{
    SetSettingsCommand(std::make_shared<Command>([](const Any&) { return ChatSettingsDialog::Show(); }));
    SetContactSupportCommand(std::make_shared<Command>([](const Any&) { return ContactSupport(); }));
    ChatEvents::GlobalAnnouncementUpdated::RegisterListener<&ChatViewModel::OnAnnouncementUpdated>(this);
    ChatEvents::LocalBanUpdated::RegisterListener<&ChatViewModel::OnBanUpdated>(this);
    OnAnnouncementUpdated();
    OnBanUpdated();
}

void ChatViewModel::OnAnnouncementUpdated()
{
    SetStickyMessage(The<ChatService>().GetStickyMessage());
    SetHasStickyMessage(StickyMessage() != nullptr);
}

void ChatViewModel::OnBanUpdated()
{
    const auto& chat = The<ChatService>();
    SetIsBanned(chat.GetLocalBanStatus().has_value());
    SetBanMessage(chat.GetBanText());
}

// --- the list and the input field

void ChatView::OnInitialize()
{
    _scroll->Host()->Need<GridBinding>().SetTemplateChooser(
        ListBinding::TemplateChooser::To<&ChatView::ChooseTemplate>(this));
    ChatEvents::RoomUpdated::RegisterListener<&ChatView::OnRoomUpdated>(this);
    ChatEvents::RoomJoined::RegisterListener<&ChatView::OnRoomJoined>(this);
    ChatEvents::PlayerBlockedStatusChanged::RegisterListener<&ChatView::OnBlockedStatusChanged>(this);
    The<ChatService>().Subscribe(this);
    ShowPendingMessage();
    _input->changed.Add<&ChatView::OnTyped>(this);
    ShowMessages();
    KeepAges().Forget();
}

void ChatView::OnDestroyed()
{
    The<ChatService>().Unsubscribe(this);
}

const SceneObject* ChatView::ChooseTemplate(const Any& item) const
{
    const ChatMessage message = item.GetOr(ChatMessage());
    return message && message->Type != "chat" && _eventTemplate ? _eventTemplate->Root() : nullptr;
}

void ChatView::ShowMessages()
{
    auto* model = BindingContext();
    if (!model) return;
    model->Messages()->Assign(The<ChatService>().GetAllMessages());
    model->SetIsEmpty(The<ChatService>().IsQuiet());
}

// Updates the ages of the messages, which change in a quiet room too.
Task<> ChatView::KeepAges()
{
    for (;;)
    {
        co_await Delay(10);
        for (auto* row : _scroll->Host()->GetInChildren<ChatMessageViewModel>()) row->ShowAge();
    }
}

void ChatView::OnRoomJoined(const std::string&)
{
    ShowPendingMessage();
    ShowMessages();
}

void ChatView::ShowPendingMessage()
{
    _input->SetTextSilently(The<ChatService>().PendingMessage());
}

void ChatView::OnTyped(const std::string& text)
{
    The<ChatService>().SetPendingMessage(text);
}

void ChatView::OnSend()
{
    std::string text = _input->Text();
    text.erase(0, std::min(text.find_first_not_of(" \t"), text.size()));
    text.erase(text.find_last_not_of(" \t") + 1);
    The<ChatService>().TakePendingMessage();
    ShowPendingMessage();
    _input->Focus(); // the button has taken it
    if (!text.empty()) Send(text).Forget();
}

Task<> ChatView::Send(std::string text)
{
    _scroll->SetNormalizedPosition({0, 0});
    if (co_await The<ChatService>().SendMessageToGlobalRoom(text)) co_return;
    ShowPendingMessage();
    FloatingMessage::Show(Host(), "chat_not_sent", _input->Host());
}

// --- the dialog

Task<> ChatDialog::Show()
{
    auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const bool isConnected = co_await The<ChatService>().RelaunchIfApplicable();
    circle.reset();
    if (isConnected)
        co_await The<ScreenDirector>().PushDialogWithAddress("ui-screen-chat");
    else
        GenericDialog::Show("title_chat_disabled", "desc_chat_disabled");
}

Task<> ChatDialog::OnBeginScreen(Any)
{
    The<ChatService>().CheckBanPopup();
    return DoneTask();
}

// --- the preview on other screens

void ChatSimpleView::OnCreated()
{
    ChatEvents::RoomUpdated::RegisterListener<&ChatSimpleView::OnRoomUpdated>(this);
    ChatEvents::RoomJoined::RegisterListener<&ChatSimpleView::OnRoomUpdated>(this);
    ChatEvents::PlayerBlockedStatusChanged::RegisterListener<&ChatSimpleView::OnBlockedStatusChanged>(this);
    ChatEvents::LocalBanUpdated::RegisterListener<&ChatSimpleView::OnBanUpdated>(this);
    CampaignProgressChanged::RegisterListener<&ChatSimpleView::Refresh>(this);
}

void ChatSimpleView::OnEnabled()
{
    Refresh();
}

void ChatSimpleView::OnDisabled()
{
    The<ChatService>().Unsubscribe(this);
}

void ChatSimpleView::Refresh()
{
    auto& chat = The<ChatService>();
    if (Host()->Active()) chat.Subscribe(this); // after another player has logged in, the service is a new one
    const bool isShown = FeatureUnlocks::IsFeatureUnlocked(data::SystemId::ChatDisplay);
    SetShown(_parts, isShown);
    if (auto* button = Host()->Get<ZorvikButton>()) button->SetInteractable(isShown);
    SetShown(_banned, chat.GetLocalBanStatus().has_value());
    if (!isShown || !_text) return;
    const auto messages = chat.GetAllMessages();
    const int place = static_cast<int>(messages.size()) - 1 - _offsetFromBottom;
    if (place >= 0)
        _text->SetText(MessageBuilder(*messages[static_cast<std::size_t>(place)]));
    else
        _text->SetText(chat.IsConnecting()          ? MessageBuilder({.Type = "error"})
                       : !chat.CurrentlyConnected() ? Translate("title_chat_disabled")
                       : chat.IsQuiet()             ? Translate("desc_chat_empty")
                                                    : "");
}

Task<> ChatSimpleView::OnPressed()
{
    Task<> showing = DoneTask();
    FeatureUnlocks::AttemptUnlockableFeatureAction(
        data::SystemId::ChatInteract, [&] { showing = ChatDialog::Show(); }, "chat_unlock_title", "chat_unlock_desc");
    return showing;
}
} // namespace chat
