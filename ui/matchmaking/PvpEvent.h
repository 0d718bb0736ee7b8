#pragma once
// The arena's event that is open now: its level, its leaderboard, and how long it lasts.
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
    static const data::PvpEventDataT* TryGetActivePvpEvent(); // nothing while the arena is closed

    // When the event's ranking begins anew. Nothing for an event without an end.
    static std::optional<DateTime> GetResetTime(const data::PvpEventDataT& event);

    // Whether the player may choose between a quick match and one against a friend.
    static bool CanPickMatchType();
};
} // namespace matchmaking
