#pragma once
// A request on its way to the game server, and its result. Private to the communicator.
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/UniqueId.h"
#include <functional>
#include <optional>

namespace net
{
struct QueuedRequest
{
    static constexpr int outOfOrderId = -1;
    static inline int latestPlayer = 0; // a new number whenever another account plays

    gamemsg::RequestT RequestMessage;
    const std::string Key = UniqueId::NewRandom(); // the same for all retries, also in the next session
    const MessageType* ExpectedResponseType = nullptr;
    std::function<void(std::shared_ptr<void> reply)> Callback; // if destroyed uncalled, it cancels the waiting task
    bool RequiresNewSessionToken = false;
    bool OutlivesSession = false; // otherwise the next session drops it
    const int Player = latestPlayer;

    // Whether its account is no longer playing: then it isn't repeated, and the answer is ignored.
    bool IsForgotten() const { return Player != latestPlayer; }
    bool IsOutOfOrder() const { return RequestMessage.RequestId == outOfOrderId; }
    std::string TypeNumber() const { return std::to_string(RequestMessage.MessageType); }
    std::string TypeName() const { return std::string(gamemsg::Messages().GetMessageName(RequestMessage.MessageType)); }
};

struct SendResult
{
    std::shared_ptr<void> response;                // the expected reply, or null
    std::optional<gamemsg::FailureReason> failure; // the failure received instead of the response
    bool hadConnectionIssue = false;               // the connection or the server failed
};
} // namespace net
