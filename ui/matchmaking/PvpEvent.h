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

    // When its ranking begins anew. Nothing for one that never does.
    static std::optional<DateTime> GetResetTime(const data::PvpEventDataT& event);

    // Whether he may choose between a quick match and one against a friend.
    static bool CanPickMatchType();
};
} // namespace matchmaking
