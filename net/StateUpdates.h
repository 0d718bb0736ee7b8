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

// First has the collectible service fetch the changed collectibles. Even if that fails, announces the rest, unless
// another account is playing by then.
Task<> ProcessResponseUpdates(std::shared_ptr<gamemsg::UpdatesT> updates, std::shared_ptr<const QueuedRequest> request);

// Fires NewNftTransaction if a reply has such a reward. The message may be null.
void CheckForTransactionRewards(const MessageType& type, const void* message);
} // namespace net
