#include "services/players/Leaderboards.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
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
} // namespace LeaderboardUtilities
