#pragma once
// Lets the player pick the team for a match, then searches for an opponent or starts a battle against the computer.
//
//     PvpTeamSelect::Show(levelId, true, false).Forget(); // against the computer, on this device
#include "ZorvikCore/Flow.h"
#include <string>

namespace matchmaking
{
enum class PvPMatchType : std::int32_t
{
    QuickMatch,
    PrivateMatch // against a friend, by a code
};

struct PvpTeamSelect
{
    // Opens the screen, and ends when it has opened. Remote matches are found in the queue.
    static Task<> Show(std::string levelId, bool forceAi, bool playRemote);
    static Task<> Show(std::string levelId, PvPMatchType matchType);
};
} // namespace matchmaking
