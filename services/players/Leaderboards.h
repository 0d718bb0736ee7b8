#pragma once
// The rules of leaderboards: which the player may see, what their tiers are called, and where he goes when a week is over.
//
//     const auto* rows = LeaderboardUtilities::GetRows("leaderboard_arena");
//     const std::string title = LeaderboardUtilities::GetTierTitle(rows, tierId);
//
// A leaderboard is a list of rows, one for each tier; the lowest one, the parent, is the leaderboard or its season. How
// they are shown is told by ui/players/LeaderboardModels.h.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/DateTime.h"
#include <optional>
#include <string>
#include <vector>

namespace data
{
struct LeaderboardsDataT;
}

namespace LeaderboardUtilities
{
using Row = data::LeaderboardsDataT;
using Rows = std::vector<Row>;

const Rows* GetRows(const std::string& leaderboardId); // nothing if there is none
const Row* GetParent(const Rows* rows);
const Row* GetTier(const Rows* rows, int tierId); // the first row if there is no such tier

bool CanViewLeaderboard(const std::string& leaderboardId);
std::vector<std::string> GetActiveLeaderboardIds(); // that the player may see

std::string GetTierTitle(const Rows* rows, int tierId); // translated
int GetPostTierRolloverTierId(const Rows* rows, int tierId, int rank);
std::string GetPromotionDemotionText(int oldTierId, int newTierId);

// The time of the next reset, or of one that comes so many later. Nothing for what isn't reset at such times.
std::optional<DateTime> GetResetTime(data::QuestResetType frequency, int later = 0);
} // namespace LeaderboardUtilities
