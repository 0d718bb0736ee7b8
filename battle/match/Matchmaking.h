#pragma once
// Finds the region whose match servers answer the player fastest.
//
//     co_await Matchmaking::InitPreferredRegion(); // once for each account; the game server keeps it
#include "ZorvikCore/Flow.h"
#include <limits>
#include <string>

namespace battle
{
struct Matchmaking
{
    enum class MultiplayerRegions : std::int32_t
    {
        US = 1,
        AP,
        EU // has no match server to ping
    };

    struct PingResult
    {
        bool success = false;
        int milliseconds = std::numeric_limits<int>::max();
    };

    static Task<> InitPreferredRegion();

    // Sends `samples` pings at the same time, and returns their mean round trip; -1 if `samples` is 0.
    static Task<PingResult> TryPingMultiplayerServer(MultiplayerRegions region, int samples);
};
} // namespace battle
