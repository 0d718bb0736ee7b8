// The developer's menu: gifts.
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/mail/MailService.h"

static Task<DebugResult> SendMail()
{
    const auto reply = co_await ServicesManager::Get<net::ServerCommunicator>()->DebugSendRandomMailboxReward();
    if (reply->Success) co_await ServicesManager::Get<MailService>()->UpdateLatestMessages();
    co_return DebugResult::Of(reply);
}

static Task<DebugResult> GiveReward(std::string reward)
{
    const auto reply = co_await ServicesManager::Get<net::ServerCommunicator>()->DebugGiveReward(reward);
    co_return reply->Success ? DebugResult{true, Format("reward {0} will/has been given.", reward)}
                             : DebugResult{false, Format("failed to give award '{0}'", reward)};
}

static const DebugCommand commands[] = {
    {"Send Random Mailbox Reward", "Sends a mail with a randomly selected attachment", &SendMail},
    {"Give reward", "enter a reward string just like you would in a csv", &GiveReward}};
