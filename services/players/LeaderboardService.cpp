#include "services/players/LeaderboardService.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/TimeService.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/players/Leaderboards.h"
#include <algorithm>

using namespace LeaderboardUtilities;
using data::LeaderboardsDataT;
using data::QuestResetType;
using gamemsg::LeaderboardRequestResult;

static const MadeForPlayer<LeaderboardService> made;

LeaderboardService::LeaderboardService()
{
    net::SessionExpired::RegisterListener<&LeaderboardService::OnSessionExpired>(this);
}

void LeaderboardService::OnSessionExpired()
{
    _leaderboards.clear();
}

static std::vector<LeaderboardService::LeaderboardRecord> Read(
    const std::vector<std::shared_ptr<gamemsg::LeaderboardLineRecordT>>& lines)
{
    std::vector<LeaderboardService::LeaderboardRecord> records;
    for (const auto& line : lines)
        if (line)
            records.push_back({line->AccountId, line->Rank, line->Score, line->LastUpdated, line->IsRequestingPlayer});
    return records;
}

Task<LeaderboardService::Leaderboard> LeaderboardService::GetLeaderboard(std::string leaderboardId,
                                                                         bool forceUpdateCache)
{
    const auto known = _leaderboards.find(leaderboardId);
    if (!forceUpdateCache && known != _leaderboards.end()) co_return known->second;
    if (!co_await FetchLatestLeaderboardData(leaderboardId)) co_return nullptr;
    const auto fetched = _leaderboards.find(leaderboardId);
    co_return fetched == _leaderboards.end() ? nullptr : fetched->second;
}

Task<bool> LeaderboardService::FetchLatestLeaderboardData(std::string leaderboardId)
{
    if (leaderboardId.empty()) Logger::Error("Leaderboard id is empty", Owner::Default);
    if (leaderboardId.empty()) co_return false;
    const auto reply = co_await The<net::ServerCommunicator>().GetLeaderboardData(leaderboardId);
    if (!reply) co_return false; // the request failed
    if (reply->Result == LeaderboardRequestResult::ErrorInvalidLeaderboard)
        Logger::Error("Leaderboard id is invalid", Owner::Default, {{"leaderboard id", leaderboardId}});
    else if (reply->Result != LeaderboardRequestResult::Success)
        Logger::Error("Unknown error while retrieving leaderboard", Owner::Default,
                      {{"Leaderboard id", leaderboardId}, {"Response result", ToText(reply->Result)}});
    if (reply->Result != LeaderboardRequestResult::Success) co_return false;

    const std::string id = reply->LeaderboardId;
    _leaderboards[id] =
        std::make_shared<LeaderboardData>(LeaderboardData{.Id = id,
                                                          .CurrentTier = reply->CurrentTier,
                                                          .LastAcknowledgedTier = reply->LastAcknowledgedTier,
                                                          .SeasonMaxTier = reply->SeasonMaxTier,
                                                          .RolloversRemaining = reply->RolloversReamiaing,
                                                          .PromotionStatus = reply->PromotionStatus,
                                                          .AllRecords = Read(reply->AllScores),
                                                          .TopRecords = Read(reply->TopScores),
                                                          .NearbyRecords = Read(reply->NearbyScores)});
    LeaderboardUpdated::Fire(id);
    co_return true;
}

Task<bool> LeaderboardService::AcknowledgeLeaderboardPromotion(std::string leaderboardId)
{
    if (leaderboardId.empty()) Logger::Error("Leaderboard id is empty", Owner::Default);
    if (leaderboardId.empty()) co_return false;
    const auto reply = co_await The<net::ServerCommunicator>().AcknowledgeLeaderboardPromotion(leaderboardId);
    if (reply->Success)
        co_await FetchLatestLeaderboardData(leaderboardId);
    else
        Logger::Warning("Acknowledgement of season promotion was not successful.", Owner::Default, {},
                        ReportingMethod::LocalOnly);
    co_return reply->Success;
}

// --- when they end

static DateTime GetTimespanEnd(const LeaderboardsDataT& row)
{
    const auto active = TimeSpanHelper::GetCurrentActiveTimespan(row.LeaderboardTimespans);
    return active ? TimeService::UTCNow() + TimeSpanHelper::GetRemainingActiveTimeSpan(active) : DateTime::Max();
}

DateTime LeaderboardService::GetLeaderboardEndTime(const std::string& leaderboardId) const
{
    const auto* rows = GetRows(leaderboardId);
    const auto* parent = GetParent(rows);
    if (!parent) return DateTime::Max();
    if (const auto reset = GetResetTime(parent->ResetFrequency)) return *reset;
    if (parent->ResetFrequency >= QuestResetType::None && parent->ResetFrequency <= QuestResetType::Hourly)
        return GetTimespanEnd(*parent);

    // The season ends after a number of rollovers of its tiers.
    const auto tier = std::ranges::find_if(*rows, [&](const auto& row) { return row.TierId != parent->TierId; });
    const auto board = _leaderboards.find(leaderboardId);
    if (tier == rows->end() || board == _leaderboards.end()) return DateTime::Max();
    const int rollovers = std::clamp(board->second->RolloversRemaining - 1, 0, std::max(parent->RolloverCount, 0));
    return GetResetTime(tier->ResetFrequency, rollovers).value_or(DateTime::Max());
}

DateTime LeaderboardService::GetLeaderboardTierEndTime(const std::string& leaderboardId, int tier) const
{
    if (const auto* rows = GetRows(leaderboardId))
        for (const LeaderboardsDataT& row : *rows)
        {
            if (row.TierId != tier) continue;
            if (row.ResetFrequency == QuestResetType::None || row.ResetFrequency == QuestResetType::Timespan)
                return GetTimespanEnd(row);
            if (const auto reset = GetResetTime(row.ResetFrequency)) return *reset;
        }
    return DateTime::Max();
}

// --- their seasons

Task<SeasonStatus> LeaderboardUtilities::GetSeasonStatus(std::string leaderboardId, bool forceUpdate)
{
    if (leaderboardId.empty()) Logger::Error("Leaderboard id empty", Owner::Default);
    if (leaderboardId.empty()) co_return nullptr;
    const auto board = co_await The<LeaderboardService>().GetLeaderboard(leaderboardId, forceUpdate);
    const Rows* rows = GetRows(leaderboardId);
    const Row* parent = GetParent(rows);
    if (!board || !parent)
    {
        Logger::Error("Unable to retrieve Leaderboard: " + leaderboardId, Owner::Default, {},
                      ReportingMethod::LocalOnly);
        co_return nullptr;
    }
    const auto tier = std::ranges::find_if(*rows, [&](const Row& row) { return row.TierId != parent->TierId; });
    const QuestResetType frequency = (tier == rows->end() ? *parent : *tier).ResetFrequency;
    const auto end = frequency == QuestResetType::Hourly
                         ? std::nullopt
                         : GetResetTime(frequency, std::max(0, board->RolloversRemaining - 1));
    co_return std::make_shared<LeaderboardSeasonStatusModel>(
        LeaderboardSeasonStatusModel{.Id = leaderboardId,
                                     .PreviousTier = board->LastAcknowledgedTier,
                                     .CurrentTier = board->CurrentTier,
                                     .SeasonName = parent->LeaderboardTitle,
                                     .PromotionStatus = board->PromotionStatus,
                                     .SeasonEndTime = end.value_or(TimeService::UTCNow()),
                                     .ResetFrequency = frequency});
}
