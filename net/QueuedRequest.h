#pragma once
// A request on its way to the game server, and what came of it. The communicator's own.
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
    static inline int latestPlayer = 0; // another number for each account that plays, one after the other

    gamemsg::RequestT RequestMessage;
    const std::string Key = UniqueId::NewRandom(); // the same however often it is sent, also in the next session
    const MessageType* ExpectedResponseType = nullptr;
    std::function<void(std::shared_ptr<void> reply)> Callback; // destroyed uncalled, it cancels who waits
    bool RequiresNewSessionToken = false;
    bool OutlivesSession = false; // else the next session has no use for it
    const int Player = latestPlayer;

    // Its account plays no more: it isn't repeated, and nobody hears the answer.
    bool IsForgotten() const { return Player != latestPlayer; }
    bool IsOutOfOrder() const { return RequestMessage.RequestId == outOfOrderId; }
    std::string TypeNumber() const { return std::to_string(RequestMessage.MessageType); }
    std::string TypeName() const { return std::string(gamemsg::Messages().GetMessageName(RequestMessage.MessageType)); }
};

struct SendResult
{
    std::shared_ptr<void> response;                // the expected one, or nothing
    std::optional<gamemsg::FailureReason> failure; // the failure that came in place of the response
    bool hadConnectionIssue = false;               // no server could be asked, or none answered
};
} // namespace net
