#include "ui/players/LeaderboardModels.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Sort.h"
#include "services/account/AccountService.h"
#include "services/players/PlayerService.h"
#include "services/rewards/Parsing.h"
#include <algorithm>
#include <set>

using namespace players;

namespace LeaderboardUtilities
{
using Records = std::vector<LeaderboardService::LeaderboardRecord>;
using DividerType = LeaderboardDividerEntryModel::DividerType;

static std::string LocalAccount()
{
    return The<AccountService>().GetId();
}

// --- rewards

std::vector<LeaderboardRewardBracket> GetLeaderboardRewards(const std::string& rewardId)
{
    const auto* rows = !rewardId.empty() ? ::Row<SO_LeaderboardRewardsData>(rewardId) : nullptr;
    std::vector<LeaderboardRewardBracket> brackets;
    if (!rows) return brackets;
    for (const auto& row : *rows)
    {
        auto& bracket = brackets.emplace_back(LeaderboardRewardBracket{row.LeaderboardType, row.Target, {}});
        for (const auto& reward : RewardModel::FromLootRewards(Parsing::ParseLootRewardsList(row.Rewards)))
        {
            const auto model = std::make_shared<LeaderboardRewardModel>(*reward);
            model->RewardType = row.LeaderboardType;
            bracket.rewards.push_back(model);
        }
    }
    StableSort(brackets, [](const auto& a, const auto& b) { return a.target < b.target; });
    return brackets;
}

LeaderboardRewards GetRewards(const std::string& rewardId, int target)
{
    for (const auto& bracket : GetLeaderboardRewards(rewardId))
        if (bracket.target >= target) return bracket.rewards;
    return {};
}

// --- headers

// Returns the player's rank, or 0 if they have none.
static int GetLocalRank(const ServerData& board)
{
    const std::string me = LocalAccount();
    for (const Records* records : {&board.AllRecords, &board.TopRecords, &board.NearbyRecords})
        for (const auto& record : *records)
            if (record.accountId == me) return record.rank;
    return 0;
}

LeaderboardHeaderModel GetHeaderForPlayerLeaderboard(const ServerData& board)
{
    const Rows* rows = GetRows(board.Id);
    const Row& tier = *GetTier(rows, board.CurrentTier);
    const int rank = GetLocalRank(board);
    return {.Id = board.Id,
            .Title = tier.LeaderboardTitle,
            .Description = tier.LeaderboardDesc,
            .BackgroundImage = tier.Image,
            .EmbellishmentAddress = tier.LeaderboardHeaderEmbellishment,
            .FrameAddress = tier.LeaderboardHeaderFrame,
            .ExpirationDate = The<LeaderboardService>().GetLeaderboardTierEndTime(board.Id, board.CurrentTier),
            .RewardId = tier.LeaderboardRewards,
            .Rewards = rank > 0 ? GetRewards(tier.LeaderboardRewards, rank) : LeaderboardRewards()};
}

LeaderboardHeaderModel GetHeaderForTieredLeaderboard(const ServerData& board)
{
    const Rows* rows = GetRows(board.Id);
    const Row &parent = *GetParent(rows), &tier = *GetTier(rows, board.CurrentTier);
    return {.Id = board.Id,
            .Title = parent.LeaderboardTitle,
            .Description = tier.LeaderboardDesc,
            .BackgroundImage = tier.Image,
            .ExpirationDate = The<LeaderboardService>().GetLeaderboardEndTime(board.Id),
            .IsTiered = true,
            .RewardId = parent.LeaderboardRewards,
            .Rewards = board.SeasonMaxTier >= 0 ? GetRewards(parent.LeaderboardRewards, board.SeasonMaxTier)
                                                : LeaderboardRewards()};
}

// --- entries

static Task<LeaderboardEntries> ConvertRecordsToPlayerEntryModels(Records records, std::string scoreIcon)
{
    std::vector<std::string> ids;
    for (const auto& record : records) ids.push_back(record.accountId);
    const auto known = co_await The<PlayerService>().FetchPlayerInfos(ids);
    StableSort(records, [](const auto& a, const auto& b) { return a.rank < b.rank; });
    const std::string me = LocalAccount();
    LeaderboardEntries entries;
    for (const auto& record : records)
    {
        const auto entry = std::make_shared<LeaderboardPlayerRecordEntryModel>();
        entry->Id = record.accountId;
        entry->Rank = record.rank;
        entry->Score = record.score;
        entry->ScoreIcon = scoreIcon;
        entry->IsLocalPlayer = record.accountId == me;
        if (const auto player = known.find(record.accountId); player != known.end())
        {
            entry->Name = player->second->ScreenName;
            entry->IconAddress = PlayerService::AvatarAddress(player->second->AccountAvatar);
            entry->AccountLevel = player->second->AccountLevel;
        }
        entries.push_back(entry);
    }
    co_return entries;
}

static int RankOf(const LeaderboardEntry& entry)
{
    const auto* player = dynamic_cast<const LeaderboardPlayerRecordEntryModel*>(entry.get());
    return player ? player->Rank : 0;
}

// Puts a divider before the first player of this rank or a worse one.
static void Divide(LeaderboardEntries& entries, DividerType type, int rank)
{
    const auto place = std::ranges::find_if(entries, [&](const auto& entry) { return RankOf(entry) >= rank; });
    entries.insert(place, std::make_shared<LeaderboardDividerEntryModel>(type));
}

Task<LeaderboardEntries> GetPlayerRecordEntries(LeaderboardService::Leaderboard board)
{
    const Rows* rows = GetRows(board->Id);
    const Row& tier = *GetTier(rows, board->CurrentTier);
    const std::string scoreIcon = GetParent(rows)->LeaderboardScoreIcon;
    if (!board->AllRecords.empty())
    {
        auto entries = co_await ConvertRecordsToPlayerEntryModels(board->AllRecords, scoreIcon);
        if (tier.TierPromoteRank != -1) Divide(entries, DividerType::Promotion, tier.TierPromoteRank + 1);
        if (tier.TierDemoteRank != -1) Divide(entries, DividerType::Demotion, tier.TierDemoteRank);
        co_return entries;
    }
    Records records = board->TopRecords; // players who are both among the best and nearby are listed once
    std::set<std::string> listed;
    int lastOfTheBest = 0;
    for (const auto& record : records)
    {
        listed.insert(record.accountId);
        lastOfTheBest = std::max(lastOfTheBest, record.rank);
    }
    for (const auto& record : board->NearbyRecords)
        if (listed.insert(record.accountId).second) records.push_back(record);
    auto entries = co_await ConvertRecordsToPlayerEntryModels(records, scoreIcon);
    const auto next = std::ranges::find_if(entries, [&](const auto& entry) { return RankOf(entry) > lastOfTheBest; });
    if (lastOfTheBest > 0 && next != entries.end() && RankOf(*next) > lastOfTheBest + 1)
        Divide(entries, DividerType::RankGap, lastOfTheBest + 1);
    co_return entries;
}

LeaderboardEntries GetTierRecordEntries(const ServerData& board)
{
    const Rows* rows = GetRows(board.Id);
    const Row& parent = *GetParent(rows);
    const auto brackets = GetLeaderboardRewards(parent.LeaderboardRewards);
    std::vector<std::shared_ptr<LeaderboardTierRecordEntryModel>> tiers;
    for (const Row& row : *rows)
    {
        if (row.TierId == parent.TierId) continue;
        const auto& tier = tiers.emplace_back(std::make_shared<LeaderboardTierRecordEntryModel>());
        tier->Id = row.TierId;
        tier->Name = row.LeaderboardTitle;
        tier->IconAddress = row.SeasonTierIcon;
        tier->IsCurrentPlayerTier = row.TierId == board.CurrentTier;
        tier->IsMaxPlayerTier = row.TierId == board.SeasonMaxTier;
        for (const auto& bracket : brackets)
            if (bracket.type == data::LeaderboardRewardType::Tier && bracket.target == row.TierId)
                tier->Rewards = bracket.rewards;
    }
    std::ranges::sort(tiers, std::greater(), &LeaderboardTierRecordEntryModel::Id);
    return {tiers.begin(), tiers.end()};
}

Task<std::vector<Leaderboard>> GetLeaderboardsForId(std::string leaderboardId, bool forceUpdate)
{
    std::vector<Leaderboard> tabs;
    const Rows* rows = GetRows(leaderboardId);
    if (!rows || rows->empty()) co_return tabs;
    const auto board = co_await The<LeaderboardService>().GetLeaderboard(leaderboardId, forceUpdate);
    if (!board) co_return tabs;
    const Row &parent = *GetParent(rows), &tier = *GetTier(rows, board->CurrentTier);
    const auto entries = co_await GetPlayerRecordEntries(board);
    tabs.push_back(std::make_shared<LeaderboardModel>(
        LeaderboardModel{.Priority = parent.Priority,
                         .Id = leaderboardId,
                         .TabLocKey = tier.LeaderboardTab,
                         .TabIconAddress = tier.LeaderboardTabIcon,
                         .Tier = board->CurrentTier,
                         .Header = std::make_shared<LeaderboardHeaderModel>(GetHeaderForPlayerLeaderboard(*board)),
                         .Entries = entries}));
    if (rows->size() > 1)
        tabs.push_back(std::make_shared<LeaderboardModel>(
            LeaderboardModel{.Priority = parent.Priority,
                             .Id = leaderboardId,
                             .TabLocKey = parent.LeaderboardTab,
                             .TabIconAddress = parent.LeaderboardTabIcon,
                             .Header = std::make_shared<LeaderboardHeaderModel>(GetHeaderForTieredLeaderboard(*board)),
                             .Entries = GetTierRecordEntries(*board)}));
    co_return tabs;
}
} // namespace LeaderboardUtilities
