#include "services/mail/MailService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/account/AccountEvents.h"
#include <algorithm>
#include <set>

using namespace gamemsg;

static const LoadsAtStart<&MailService::StartupTaskMail> loads{
    "MailService-mail", {.after = {"WorldService-server"}}}; // a message may report a battle that was ended there

MailService::MailService()
{
    net::SessionExpired::RegisterListener<&MailService::OnSessionExpired>(this);
}

MailService::~MailService() = default;

Task<TaskResult> MailService::StartupTaskMail(Ref<net::ServerCommunicator> server)
{
    OnMailMessages(*co_await server->GetAllMailMessages());
    net::SessionResumed::RegisterListener<&MailService::AskAgain>(this); // from now on, a new session asks again
    DailyReset::RegisterListener<&MailService::AskAgain>(this); // what wasn't collected yesterday may come by mail
    co_return TaskResult::Success();
}

void MailService::OnSessionExpired()
{
    _mailServiceValid = false;
    StopRefreshTimer();
}

void MailService::AskAgain()
{
    UpdateMessages().Forget();
}

void MailService::OnMailMessages(const GetMailResponseT& reply)
{
    _mailServiceValid = reply.Success;
    if (!reply.Success) return; // old messages are better than none
    _messages.clear();
    std::set<std::string_view> known;
    for (const auto& info : reply.Messages)
    {
        if (!info) continue;
        if (info->MessageId.Str().empty())
        {
            Logger::Warning("Received a message with no id: " + info->Body.Str(), Owner::Default, {},
                            ReportingMethod::LocalOnly);
            continue;
        }
        if (!known.insert(info->MessageId.Str()).second) continue;
        _messages.push_back(std::make_shared<MessageData>(
            MessageData{.messageId = info->MessageId,
                        .subject = info->Subject,
                        .body = info->Body,
                        .attachments = LootReward::BuildFromServerRewards(info->Attachments),
                        .expiration = info->Expiration,
                        .visibleFrom = info->VisibleFrom,
                        .icon = info->Icon,
                        .banner = info->Banner,
                        .status = info->Status,
                        .data = info->Data}));
    }
}

MailService::Message MailService::GetMessage(std::string_view id) const
{
    const auto found =
        std::ranges::find_if(_messages, [&](const Message& message) { return message->messageId == id; });
    return found == _messages.end() ? nullptr : *found;
}

bool MailService::HasUnclaimedMessage() const
{
    return std::ranges::any_of(_messages, [](const Message& message) { return message->IsUnclaimed(); });
}

Task<> MailService::UpdateLatestMessages()
{
    const auto reply = co_await The<net::ServerCommunicator>().GetAllMailMessages();
    if (!reply->Success) co_return;
    OnMailMessages(*reply);
    MailboxMessagesUpdated::Fire();
}

// Updates now and restarts the timer, so that the next automatic update comes a whole period later.
Task<> MailService::UpdateMessages()
{
    co_await UpdateLatestMessages();
    StartRefreshTimer(_refreshPeriod);
}

// Shows messages as claimed at once: on a slow connection, the server's own list arrives a second later.
void MailService::MarkAsClaimed(const std::vector<std::string>& messageIds)
{
    for (Message& message : _messages)
    {
        if (std::ranges::find(messageIds, message->messageId) == messageIds.end()) continue;
        auto claimed = std::make_shared<MessageData>(*message);
        claimed->status = 1;
        message = std::move(claimed);
    }
    MailboxMessagesUpdated::Fire();
}

Task<std::shared_ptr<const ClaimMailResponseT>> MailService::ClaimMessages(std::vector<std::string> messageIds)
{
    const auto reply =
        co_await The<net::ServerCommunicator>().ClaimMailMessages(Texts(messageIds.begin(), messageIds.end()));
    if (!reply->Success) co_return reply;
    _mailServiceValid = true;
    MarkAsClaimed(messageIds);
    UpdateMessages().Forget();
    MailboxMessagesClaimed::Fire(reply->Rewards);
    co_return reply;
}

void MailService::StartQuickRefreshTimer()
{
    StartRefreshTimer(SO_GameDefs::Current().MailboxRefreshFastIntervalInSeconds);
}

void MailService::StartSlowRefreshTimer()
{
    StartRefreshTimer(SO_GameDefs::Current().MailboxRefreshSlowIntervalInSeconds);
}

void MailService::StopRefreshTimer()
{
    _timers.Next();
}

void MailService::StartRefreshTimer(int seconds)
{
    StopRefreshTimer();
    if (seconds < 1) return;
    _refreshPeriod = seconds;
    KeepRefreshing(seconds).Forget();
}

Task<> MailService::KeepRefreshing(int seconds)
{
    const auto timer = _timers.Next();
    for (;;)
    {
        co_await GameDelay(seconds);
        if (!timer.IsLatest()) co_return;
        co_await WhenAny(UpdateLatestMessages()); // goes on even if there is no reply
    }
}
