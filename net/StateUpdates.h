#pragma once
// Announces what a reply of the game server says about the player's state (PlayerStateEvents.h).
#include "KeltoNetworking/Messages.h"
#include "ZorvikCore/Flow.h"

namespace gamemsg
{
struct UpdatesT;
}

namespace net
{
struct QueuedRequest;

// First the collectible service fetches the changed collectibles; whether it can or not, the rest is announced, unless
// the player has become somebody else by then.
Task<> ProcessResponseUpdates(std::shared_ptr<gamemsg::UpdatesT> updates, std::shared_ptr<const QueuedRequest> request);

// Fires NewNftTransaction where a reply has such a reward. The message may be absent.
void CheckForTransactionRewards(const MessageType& type, const void* message);
} // namespace net
