#pragma once
// Leaderboards as the player sees them: his tier, the best players, and those near to him.
//
//     const auto board = co_await The<LeaderboardService>().GetLeaderboard(id);
//     if (!board) ...                                     // the log says why
//
//     const auto status = co_await LeaderboardUtilities::GetSeasonStatus("leaderboard_arena", true);
//     if (status && status->PromotionStatus != gamemsg::PromotionStatusCode::Acknowledged) ...
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "services/GameService.h"
#include <map>

struct LeaderboardUpdated : Event<LeaderboardUpdated, const std::string& /*its id*/>
{
};

class LeaderboardService : public GameService
{
  public:
    struct LeaderboardRecord
    {
        std::string accountId;
        int rank = 0; // 1 is the best
        int score = 0;
        std::int64_t lastUpdated = 0;
        bool isRequestingPlayer = false; // the player himself
    };

    struct LeaderboardData
    {
        std::string Id;
        int CurrentTier = 0;
        int LastAcknowledgedTier = 0; // the last of which the player was told
        int SeasonMaxTier = 0;
        int RolloversRemaining = 0; // in this season, the coming one included
        gamemsg::PromotionStatusCode PromotionStatus{};
        // Either all records, or else the best and those around the player.
        std::vector<LeaderboardRecord> AllRecords, TopRecords, NearbyRecords;
    };
    using Leaderboard = std::shared_ptr<const LeaderboardData>;

    LeaderboardService();

    Task<Leaderboard> GetLeaderboard(std::string leaderboardId, bool forceUpdateCache = false);
    // The player has seen that he was promoted or demoted. Whether the server knows it now.
    Task<bool> AcknowledgeLeaderboardPromotion(std::string leaderboardId);

    // The last moment there is for a leaderboard that never ends.
    DateTime GetLeaderboardEndTime(const std::string& leaderboardId) const;
    DateTime GetLeaderboardTierEndTime(const std::string& leaderboardId, int tier) const;

  private:
    void OnSessionExpired();
    Task<bool> FetchLatestLeaderboardData(std::string leaderboardId);

    std::map<std::string, Leaderboard> _leaderboards;
};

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
Task<SeasonStatus> GetSeasonStatus(std::string leaderboardId, bool forceUpdate); // nothing if it can't be had
}
