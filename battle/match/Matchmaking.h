#pragma once
// Which region's match servers answer the player soonest.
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
        EU // has no match server that could be asked
    };

    struct PingResult
    {
        bool success = false;
        int milliseconds = std::numeric_limits<int>::max();
    };

    static Task<> InitPreferredRegion();

    // The mean round trip of some samples, taken at the same time; -1 without any.
    static Task<PingResult> TryPingMultiplayerServer(MultiplayerRegions region, int samples);
};
} // namespace battle
