#pragma once
// Rows of the chat: "cell-chat_message" for what players write, "cell-chat_event" for everything else.
#include "engine/draw/Color.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/chat/ChatModels.h"
#include "widgets/HyperlinkText.h"

namespace chat
{
class ChatMessageViewModel : public ViewModel
{
    REFLECTED(ChatMessageViewModel)
  public:
    void SetModel(const Any& model) override; // takes a ChatMessage
    void OnCreated() override;
    void ShowAge();

    PROPERTY(std::string, Message)
    PROPERTY(std::string, Timestamp) // how long ago the message was sent
    PROPERTY(std::string, AvatarImage)
    PROPERTY(std::string, AvatarLevel)
    PROPERTY(bool, HasLevel) // false if the sender is unknown
    PROPERTY(Color, RowColor)
    PROPERTY(bool, LocalUser) // whether this player wrote the message
    PROPERTY(std::shared_ptr<engine::Command>, PlayerInfoCommand)

  private:
    Task<> OnPlayerInfo();
    bool CanPlayerInfo() const { return !LocalUser(); }

    ChatMessage _message;
};

// The links in a message: to a player, a place in the game, or a web page.
class ChatHyperlink : public HyperlinkText
{
    REFLECTED(ChatHyperlink)
  protected:
    float ClickRange() const override;
    void HandleLinkId(const std::string& linkId) override;
};
} // namespace chat
