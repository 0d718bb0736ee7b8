#pragma once
// The arena's current event: its level, its leaderboard, and when its ranking resets.
#include "ZorvikCore/DateTime.h"
#include <optional>
#include <string>

namespace data
{
struct PvpEventDataT;
}

namespace matchmaking
{
struct PvpUiUtility
{
    static const data::PvpEventDataT* TryGetActivePvpEvent(); // null while the arena is closed

    // Returns when the event's ranking resets, or nullopt for an event without an end.
    static std::optional<DateTime> GetResetTime(const data::PvpEventDataT& event);

    // Returns whether the player may choose between a quick match and one against a friend.
    static bool CanPickMatchType();
};
} // namespace matchmaking
