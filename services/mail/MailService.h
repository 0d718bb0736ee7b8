#pragma once
// The player's mailbox.
//
//     for (const auto& message : The<MailService>().GetMessages()) ...
//     const auto reply = co_await mail->ClaimMessages({message->messageId});
//
// The service checks for new mail by itself, more often while home is shown.
#include "KeltoNetworking/game/mail_generated.h"
#include "ZorvikCore/Event.h"
#include "services/GameService.h"
#include "services/rewards/LootReward.h"

struct MailboxMessagesUpdated : Event<MailboxMessagesUpdated>
{
};

struct MailboxMessagesClaimed : Event<MailboxMessagesClaimed, const std::vector<std::shared_ptr<gamemsg::RewardT>>&>
{
};

class MailService : public GameService
{
  public:
    struct MessageData
    {
        std::string messageId;
        std::string subject; // a translation key or the text itself, like the body
        std::string body;
        LootRewards attachments;
        std::string expiration; // UTC seconds since 1970, in decimal digits, like visibleFrom
        std::string visibleFrom;
        std::string icon;
        std::string banner;
        int status = 0;                                     // 0 unclaimed, 1 claimed
        std::shared_ptr<const gamemsg::ExtendedDataT> data; // of an ended leaderboard or match

        bool IsUnclaimed() const { return status == 0; }
    };
    using Message = std::shared_ptr<const MessageData>;

    MailService();
    ~MailService() override;

    Task<TaskResult> StartupTaskMail(Ref<net::ServerCommunicator> server);
    bool MailIsAvailable() const { return _mailServiceValid; }

    const std::vector<Message>& GetMessages() const { return _messages; } // in the server's order
    Message GetMessage(std::string_view id) const;
    bool HasUnclaimedMessage() const;

    Task<> UpdateLatestMessages();
    Task<std::shared_ptr<const gamemsg::ClaimMailResponseT>> ClaimMessages(std::vector<std::string> messageIds);

    void StartQuickRefreshTimer(); // called when home is shown
    void StartSlowRefreshTimer();
    void StopRefreshTimer();

  private:
    void OnSessionExpired();
    void AskAgain();
    void OnMailMessages(const gamemsg::GetMailResponseT& reply);
    void MarkAsClaimed(const std::vector<std::string>& messageIds);
    Task<> UpdateMessages();
    void StartRefreshTimer(int seconds);
    Task<> KeepRefreshing(int seconds);

    std::vector<Message> _messages;
    bool _mailServiceValid = false;
    Turns _timers;
    int _refreshPeriod = 0; // seconds; 0 until somebody has set a period
};
