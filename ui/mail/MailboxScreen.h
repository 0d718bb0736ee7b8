#pragma once
// The mailbox: a tab for unclaimed letters and one for claimed ones.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "services/mail/MailService.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/Navigation.h"
#include "widgets/Rewards.h"

namespace engine
{
class ScrollView;
}

namespace mail
{
enum class MessageStatus
{
    Unclaimed,
    Claimed
};

struct MessageModel
{
    std::string Id;
    std::string Icon, Image;   // addresses of pictures
    std::string Subject, Body; // text keys, or the texts themselves
    MessageStatus Status{};
    DateTime SentDate, ExpirationDate;
    std::vector<std::shared_ptr<RewardModel>> Rewards;
    std::shared_ptr<const gamemsg::ExtendedDataT> Data; // only for a letter about a match or a leaderboard

    static std::shared_ptr<const MessageModel> From(const MailService::MessageData& letter);
};
using Message = std::shared_ptr<const MessageModel>;

// A tab of the mailbox, with its letters.
struct MailboxGroupModel
{
    MessageStatus Status{};
    std::string LabelLocKey, IconAddress;
    std::vector<Message> Messages; // the newest first
};
using MailboxGroup = std::shared_ptr<const MailboxGroupModel>;

// Fired when the player selects a tab.
struct MailboxTabSelected : Event<MailboxTabSelected, MessageStatus>
{
};

class MailboxTabViewModel : public ViewModel
{
    REFLECTED(MailboxTabViewModel)
  public:
    void SetModel(const Any& model) override; // takes a MailboxGroup
    void OnCreated() override;

    PROPERTY(std::string, Label) // translated
    PROPERTY(std::string, Icon)
    PROPERTY(int, UnclaimedMessageCount)
    PROPERTY(bool, HasClaimableMessages)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, TabPressedCommand)

  private:
    void OnSelected(MessageStatus status);
    Task<> OnPressed();

    MailboxGroup _group;
};

// Shows a letter, in the list or opened.
class MailboxMessageViewModelBase : public ViewModel
{
    REFLECTED(MailboxMessageViewModelBase)
  public:
    void SetModel(const Any& model) override; // takes a Message
    void OnCreated() override;

    PROPERTY(std::string, Subject) // translated
    PROPERTY(std::string, IconAddress)
    PROPERTY(std::string, ExpirationTimeText)
    PROPERTY(std::string, SentDate)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(bool, CanBeClaimed)
    PROPERTY(std::string, ClaimLabel)
    PROPERTY(std::shared_ptr<engine::Command>, ClaimRewardsCommand)

  protected:
    virtual void Refresh(const MessageModel& message);
    const Message& Letter() const { return _message; }

  private:
    Task<> HandleClaimCommand();

    Message _message;
};

class MailboxMessageItemViewModel : public MailboxMessageViewModelBase
{
    REFLECTED(MailboxMessageItemViewModel)
  public:
    void OnCreated() override;

    PROPERTY(std::string, AdditionalRewards) // "+2": how many there are beyond the three that are shown
    PROPERTY(std::shared_ptr<engine::Command>, ReadMessageCommand)

  protected:
    void Refresh(const MessageModel& message) override;

  private:
    Task<> OnReadMessage();
};

class MailboxViewModel : public ViewModel
{
    REFLECTED(MailboxViewModel)
  public:
    void OnCreated() override;

    LIST_PROPERTY(MailboxGroup, Tabs)
    LIST_PROPERTY(Message, Messages) // the letters of the selected tab
    PROPERTY(MessageStatus, SelectedStatus)
    PROPERTY(bool, HasMessages)
    PROPERTY(bool, CurrentGroupIsUnclaimed, true)
    PROPERTY(std::shared_ptr<engine::Command>, ClaimAllCommand)

  private:
    void OnMessagesUpdated();
    void OnTabSelected(MessageStatus status);
    Task<> OnClaimAll();
    bool CanClaimAll() const;

    Ref<engine::ScrollView> _letters;
};

class MailboxScreenController : public ScreenController
{
    REFLECTED(MailboxScreenController)
  public:
    Task<> WillBeginScreen(Any userData) override;
};

// Claims the letters, and shows their rewards or why the claim failed.
Task<> Claim(std::vector<std::string> messageIds, Ref<engine::SceneObject> from);
} // namespace mail
