#include "services/players/Leaderboards.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/players/LeaderboardService.h"
#include "services/quests/QuestService.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

using data::QuestResetType;

namespace LeaderboardUtilities
{
const Rows* GetRows(const std::string& leaderboardId)
{
    return ::Row<SO_LeaderboardsData>(leaderboardId);
}

const Row* GetParent(const Rows* rows)
{
    return rows && !rows->empty() ? &*std::ranges::min_element(*rows, {}, &Row::TierId) : nullptr;
}

const Row* GetTier(const Rows* rows, int tierId)
{
    if (!rows || rows->empty()) return nullptr;
    const auto tier = std::ranges::find(*rows, tierId, &Row::TierId);
    return tier == rows->end() ? &rows->front() : &*tier;
}

bool CanViewLeaderboard(const std::string& leaderboardId)
{
    const Row* parent = GetParent(GetRows(leaderboardId));
    return parent && !parent->DevOnly &&
           The<ConditionsChecker>().HasMetAllConditions(parent->ConditionsView.Str(), true) &&
           (parent->LeaderboardTimespans.empty() || TimeSpanHelper::IsAnyTimespanActive(parent->LeaderboardTimespans));
}

std::vector<std::string> GetActiveLeaderboardIds()
{
    const auto* table = AllRows<SO_LeaderboardsData>();
    std::vector<std::string> ids;
    if (!table || table->GetKeys().empty())
        Logger::Error("Leaderboards data is empty or non-existent", Owner::Default);
    else
        for (const std::string_view id : table->GetKeys())
            if (CanViewLeaderboard(std::string(id))) ids.emplace_back(id);
    return ids;
}

std::string GetTierTitle(const Rows* rows, int tierId)
{
    const Row* tier = GetTier(rows, tierId);
    return tier ? Translate(tier->LeaderboardTitle) : "";
}

int GetPostTierRolloverTierId(const Rows* rows, int tierId, int rank)
{
    const Row* tier = GetTier(rows, tierId);
    if (!tier) return tierId;
    if (tier->TierDemoteRank != -1 && rank >= tier->TierDemoteRank) return tierId - 1;
    return tier->TierPromoteRank != -1 && rank <= tier->TierPromoteRank ? tierId + 1 : tierId;
}

std::string GetPromotionDemotionText(int oldTierId, int newTierId)
{
    return Translate(newTierId < oldTierId   ? "mail_tier_demote_text"
                     : newTierId > oldTierId ? "mail_tier_promote_text"
                                             : "mail_tier_remain_text");
}

std::optional<DateTime> GetResetTime(QuestResetType frequency, int later)
{
    const DateTime now = TimeService::UTCNow();
    if (frequency == QuestResetType::Hourly) return now.Date() + TimeSpan::FromHours(now.Hour() + 1 + later);
    const auto next = The<QuestService>().GetNextReset(frequency);
    if (!next) return {};
    if (frequency == QuestResetType::Monthly) return next->AddMonths(later);
    return *next + TimeSpan::FromDays(frequency == QuestResetType::Weekly ? 7 * later : later);
}

Task<SeasonStatus> GetSeasonStatus(std::string leaderboardId, bool forceUpdate)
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
} // namespace LeaderboardUtilities
