#pragma once
// Leaderboards as screens show them.
//
//     const auto tabs = co_await LeaderboardUtilities::GetLeaderboardsForId("leaderboard_arena", true);
//     if (!tabs.empty()) ShowPlace(*tabs[0]);        // the ranking of the player's tier; after it, the ladder of tiers
#include "services/players/LeaderboardService.h"
#include "services/players/Leaderboards.h"
#include "widgets/Rewards.h"

namespace players
{
struct LeaderboardRewardModel : RewardModel
{
    explicit LeaderboardRewardModel(const RewardModel& reward) : RewardModel(reward) {}
    data::LeaderboardRewardType RewardType{};
};
using LeaderboardRewards = std::vector<std::shared_ptr<RewardModel>>; // each a LeaderboardRewardModel

// The rewards for the ranks up to `target` that no earlier bracket has, or for the tier `target`.
struct LeaderboardRewardBracket
{
    data::LeaderboardRewardType type{};
    int target = 0;
    LeaderboardRewards rewards;
};

struct LeaderboardHeaderModel
{
    std::string Id;
    std::string Title, Description; // text keys
    std::string BackgroundImage, EmbellishmentAddress, FrameAddress;
    DateTime ExpirationDate; // DateTime::Max() if the leaderboard never ends
    bool IsTiered = false;   // true for the ladder of tiers
    std::string RewardId;
    LeaderboardRewards Rewards; // the player's, for the current rank or the season's highest tier
};

struct LeaderboardRecordEntryModel
{
    virtual ~LeaderboardRecordEntryModel() = default;
    std::string Name, IconAddress;
};

struct LeaderboardPlayerRecordEntryModel : LeaderboardRecordEntryModel
{
    std::string Id;
    int AccountLevel = 0;
    bool IsLocalPlayer = false;
    int Rank = 0, Score = 0;
    std::string ScoreIcon;
};

struct LeaderboardTierRecordEntryModel : LeaderboardRecordEntryModel
{
    int Id = 0;
    bool IsCurrentPlayerTier = false, IsMaxPlayerTier = false;
    LeaderboardRewards Rewards;
};

struct LeaderboardDividerEntryModel : LeaderboardRecordEntryModel
{
    enum class DividerType
    {
        Demotion,
        Promotion,
        RankGap
    };

    explicit LeaderboardDividerEntryModel(DividerType type) : Type(type) {}
    DividerType Type;
};

using LeaderboardEntry = std::shared_ptr<LeaderboardRecordEntryModel>;
using LeaderboardEntries = std::vector<LeaderboardEntry>;

// A leaderboard, with a tab of its own.
struct LeaderboardModel
{
    int Priority = 0;
    std::string Id, TabLocKey, TabIconAddress;
    int Tier = 0; // the player's tier; only set for the ranking
    std::shared_ptr<const LeaderboardHeaderModel> Header;
    LeaderboardEntries Entries;
};
using Leaderboard = std::shared_ptr<const LeaderboardModel>;
} // namespace players

namespace LeaderboardUtilities
{
using ServerData = LeaderboardService::LeaderboardData;

// Returns the leaderboards of an id: none, the ranking in the player's tier, or that and the ladder of tiers.
Task<std::vector<players::Leaderboard>> GetLeaderboardsForId(std::string leaderboardId, bool forceUpdate);

Task<players::LeaderboardEntries> GetPlayerRecordEntries(LeaderboardService::Leaderboard board);
players::LeaderboardEntries GetTierRecordEntries(const ServerData& board);
players::LeaderboardHeaderModel GetHeaderForPlayerLeaderboard(const ServerData& board);
players::LeaderboardHeaderModel GetHeaderForTieredLeaderboard(const ServerData& board);

std::vector<players::LeaderboardRewardBracket> GetLeaderboardRewards(const std::string& rewardId); // the best first
// Returns the rewards of the bracket that contains this rank or tier.
players::LeaderboardRewards GetRewards(const std::string& rewardId, int target);
} // namespace LeaderboardUtilities
