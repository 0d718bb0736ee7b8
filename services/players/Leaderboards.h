#pragma once
// The rules of leaderboards: which the player may see, what their tiers are called, and where he goes when a week is over.
//
//     const auto status = co_await LeaderboardUtilities::GetSeasonStatus("leaderboard_arena", true);
//     if (status && status->PromotionStatus != gamemsg::PromotionStatusCode::Acknowledged) ...
//
// A leaderboard is a list of rows, one for each tier; the lowest one, the parent, is the leaderboard or its season. How
// they are shown is told by ui/players/LeaderboardModels.h.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Flow.h"
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace data
{
struct LeaderboardsDataT;
}

struct LeaderboardSeasonStatusModel
{
    std::string Id;
    int PreviousTier = 0; // the last of which the player was told
    int CurrentTier = 0;
    std::string SeasonName; // a key
    gamemsg::PromotionStatusCode PromotionStatus{};
    DateTime SeasonEndTime;
    data::QuestResetType ResetFrequency{}; // of its tiers
};
using SeasonStatus = std::shared_ptr<const LeaderboardSeasonStatusModel>;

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

Task<SeasonStatus> GetSeasonStatus(std::string leaderboardId, bool forceUpdate); // nothing if it can't be had
} // namespace LeaderboardUtilities
