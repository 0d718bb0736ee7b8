#pragma once
// An opened letter: its whole content, and buttons to the next and the previous one.
#include "ui/mail/MailboxScreen.h"

namespace mail
{
class MailboxMessageViewModel : public MailboxMessageViewModelBase
{
    REFLECTED(MailboxMessageViewModel)
  public:
    void Initialize(const std::string& messageId);
    void OnCreated() override;

    PROPERTY(std::string, Body) // the text with its placeholders filled in
    PROPERTY(std::string, BannerImage)
    PROPERTY(bool, HasBanner)
    PROPERTY(bool, HasOthers) // there are other letters of the same status
    PROPERTY(std::shared_ptr<engine::Command>, NextMessageCommand)
    PROPERTY(std::shared_ptr<engine::Command>, PreviousMessageCommand)

  protected:
    void Refresh(const MessageModel& message) override;

  private:
    void FetchData(const std::string& messageId);
    void OnMessagesUpdated();
    Task<> OnNextMessage() { return Step(1); }
    Task<> OnPreviousMessage() { return Step(_messageIds.size() - 1); }
    Task<> Step(std::size_t places);

    std::vector<std::string> _messageIds; // all letters of the same status, the newest first
    std::size_t _index = 0;
};

class MailboxMessageDialogController : public ScreenDialogController
{
    REFLECTED(MailboxMessageDialogController)
  public:
    Task<> WillBeginScreen(Any userData) override;
};
} // namespace mail
