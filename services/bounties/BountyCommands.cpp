// Developer commands for the bounty board.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Words.h"
#include "net/ServerCommunicator.h"
#include "services/bounties/BountyService.h"

static Task<DebugResult> AddBounties(std::string ids)
{
    const auto words = Split(ids, " ");
    if (words.empty()) co_return DebugResult{false, "Invalid input, cannot be empty"};
    for (const std::string& id : words)
        if (!Row<SO_BountyBoardData>(id))
            co_return DebugResult{false, "Invalid input. Bounty id \"" + id + "\" not found in game data."};
    const auto reply =
        co_await The<net::ServerCommunicator>().DebugAddBounties(gamemsg::Texts(words.begin(), words.end()));
    if (!reply->Success) co_return DebugResult{false, "Failed to add bounties"};
    co_await The<BountyService>().RefreshBountyBoard();
    co_return DebugResult();
}

static const DebugCommand addBounties{
    "Add Bounties",
    "Generates bounties for the player's bounty board from the given bounty ids.\nInput format: <bounty id> ...",
    &AddBounties};
