#pragma once
// Leaderboards as the player sees them: the player's tier, the best players, and those ranked nearby.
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
        bool isRequestingPlayer = false; // whether this is the player's own record
    };

    struct LeaderboardData
    {
        std::string Id;
        int CurrentTier = 0;
        int LastAcknowledgedTier = 0; // the last one that the player was told about
        int SeasonMaxTier = 0;
        int RolloversRemaining = 0; // in this season, the coming one included
        gamemsg::PromotionStatusCode PromotionStatus{};
        // Either all records, or else the best and those around the player.
        std::vector<LeaderboardRecord> AllRecords, TopRecords, NearbyRecords;
    };
    using Leaderboard = std::shared_ptr<const LeaderboardData>;

    LeaderboardService();

    Task<Leaderboard> GetLeaderboard(std::string leaderboardId, bool forceUpdateCache = false);
    // Tells the server that the player has seen the promotion or demotion. Returns whether that succeeded.
    Task<bool> AcknowledgeLeaderboardPromotion(std::string leaderboardId);

    // DateTime::Max() for a leaderboard that never ends or isn't known.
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
    int PreviousTier = 0; // the last one that the player was told about
    int CurrentTier = 0;
    std::string SeasonName; // a translation key
    gamemsg::PromotionStatusCode PromotionStatus{};
    DateTime SeasonEndTime;
    data::QuestResetType ResetFrequency{}; // of its tiers
};
using SeasonStatus = std::shared_ptr<const LeaderboardSeasonStatusModel>;

namespace LeaderboardUtilities
{
Task<SeasonStatus> GetSeasonStatus(std::string leaderboardId, bool forceUpdate); // null if it isn't available
}
