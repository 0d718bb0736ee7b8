#pragma once
// The rules of leaderboards: which ones the player may see, the names of tiers, and the next tier after a rollover.
//
//     const auto* rows = LeaderboardUtilities::GetRows("leaderboard_arena");
//     const std::string title = LeaderboardUtilities::GetTierTitle(rows, tierId);
//
// A leaderboard is a list of rows, one for each tier. The lowest one, the parent, describes the leaderboard or season
// as a whole. ui/players/LeaderboardModels.h says how they are shown.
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

const Rows* GetRows(const std::string& leaderboardId); // null if there is none
const Row* GetParent(const Rows* rows);
const Row* GetTier(const Rows* rows, int tierId); // the first row if there is no such tier

bool CanViewLeaderboard(const std::string& leaderboardId);
std::vector<std::string> GetActiveLeaderboardIds(); // that the player may see

std::string GetTierTitle(const Rows* rows, int tierId); // translated
int GetPostTierRolloverTierId(const Rows* rows, int tierId, int rank);
std::string GetPromotionDemotionText(int oldTierId, int newTierId);

// Returns the time of the next reset, or of the one `later` resets after it; empty if there are no fixed resets.
std::optional<DateTime> GetResetTime(data::QuestResetType frequency, int later = 0);
} // namespace LeaderboardUtilities
