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
// First the collectible service fetches the changed collectibles; whether it can or not, the rest is announced.
Task<> ProcessResponseUpdates(std::shared_ptr<gamemsg::UpdatesT> updates);

// Fires NewNftTransaction where a reply has such a reward. The message may be absent.
void CheckForTransactionRewards(const MessageType& type, const void* message);
} // namespace net
