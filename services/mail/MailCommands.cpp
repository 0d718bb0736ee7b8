// A developer command for mail.
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "net/ServerCommunicator.h"
#include "services/mail/MailService.h"

static Task<DebugResult> SendMail()
{
    const auto reply = co_await The<net::ServerCommunicator>().DebugSendRandomMailboxReward();
    if (reply->Success) co_await The<MailService>().UpdateLatestMessages();
    co_return DebugResult::Of(reply);
}

static const DebugCommand sendMail{"Send Random Mailbox Reward", "Sends a mail with a randomly selected attachment",
                                   &SendMail};
