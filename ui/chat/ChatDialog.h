#pragma once
// The chat: the messages of the player's room, and an input field.
//
//     ChatDialog::Show().Forget();          // connects first, or says that there is no chat
#include "engine/assets/Template.h"
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/UIView.h"
#include "ui/chat/ChatModels.h"

class ZorvikText;

namespace engine
{
class InputField;
class ScrollView;
} // namespace engine

namespace chat
{
class ChatViewModel : public ViewModel
{
    REFLECTED(ChatViewModel)
  public:
    void OnCreated() override;

    LIST_PROPERTY(ChatMessage, Messages)
    PROPERTY(ChatMessage, StickyMessage)
    PROPERTY(bool, HasStickyMessage)
    PROPERTY(bool, IsEmpty)
    PROPERTY(bool, IsBanned)
    PROPERTY(std::string, BanMessage)
    PROPERTY(std::shared_ptr<engine::Command>, SettingsCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ContactSupportCommand)

  private:
    void OnAnnouncementUpdated();
    void OnBanUpdated();
};

// Shows the list of messages and the input field.
class ChatView : public UIView<ChatViewModel>
{
    REFLECTED(ChatView)
  public:
    void OnDestroyed() override;
    void OnSubmit(const std::string&) { OnSend(); }

  protected:
    void OnInitialize() override;

  private:
    const engine::SceneObject* ChooseTemplate(const Any& item) const;
    void OnRoomUpdated(const std::string&) { ShowMessages(); }
    void OnRoomJoined(const std::string&);
    void ShowPendingMessage();
    void OnBlockedStatusChanged(const std::set<std::string>&, const std::set<std::string>&) { ShowMessages(); }
    void ShowMessages();
    Task<> KeepAges();
    void OnTyped(const std::string& text);
    void OnSend();
    Task<> Send(std::string text);

    Ref<engine::ScrollView> _scroll;
    engine::Share<engine::Template> _eventTemplate; // for messages that no player has written
    Ref<engine::InputField> _input;
};

class ChatDialog : public ScreenDialogController
{
    REFLECTED(ChatDialog)
  public:
    static Task<> Show();

    Task<> OnBeginScreen(Any userData) override;
};

// A line with one of the latest messages, for other screens. A tap opens the chat.
class ChatSimpleView : public engine::Component
{
    REFLECTED(ChatSimpleView)
  public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void OnRoomUpdated(const std::string&) { Refresh(); }
    void OnBlockedStatusChanged(const std::set<std::string>&, const std::set<std::string>&) { Refresh(); }
    void OnBanUpdated() { Refresh(); }
    void Refresh();
    Task<> OnPressed();

    Ref<ZorvikText> _text;
    std::vector<Ref<engine::SceneObject>> _parts; // hidden until the chat is unlocked
    Ref<engine::SceneObject> _banned;             // shown while the player can't write
    int _offsetFromBottom = 0;                    // which message is shown: 0 for the newest
};
} // namespace chat
