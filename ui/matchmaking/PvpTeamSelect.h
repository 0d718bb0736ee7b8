#pragma once
// Where the player picks the team that he takes into a match, and how his opponent is found.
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
    // Ends when the screen is there. A match that is played remotely is found in the queue.
    static Task<> Show(std::string levelId, bool forceAi, bool playRemote);
    static Task<> Show(std::string levelId, PvPMatchType matchType);
};
} // namespace matchmaking
