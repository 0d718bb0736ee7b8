#include "services/account/LocalNotificationScheduling.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "services/account/AccountService.h"
#include "services/bounties/BountyService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalNotificationsService.h"
#include "toolkit/LocalizationService.h"
#include <cmath>
#include <optional>

using data::LocalNotifDataT;
using data::LocalNotifType;

REFLECT(NotificationData, void, Field(Id), Field(Data))

DateTime LocalNotificationScheduling::AddOffset(std::string_view offset, DateTime time)
{
    const bool isEarlier = offset.starts_with("-");
    if (isEarlier) offset.remove_prefix(1);
    auto parts = Split(offset, ":");
    if (parts.size() > 3) parts.resize(3);
    constexpr int seconds[] = {24 * 3600, 3600, 60};
    double sum = 0;
    for (std::size_t i = 0; i < parts.size(); i++)
    {
        int number = 0;
        StandardParser::ParseInt(parts[i], number);
        sum += static_cast<double>(number) * seconds[3 - parts.size() + i];
    }
    return time + TimeSpan::FromSeconds(isEarlier ? -sum : sum);
}

// These functions return local times; empty if there is no such moment.
static std::optional<DateTime> GetMaxEnergyTime()
{
    const auto& account = The<AccountService>();
    const auto* level = account.GetAccountLevelData();
    if (!level) return {};
    const int missing = level->EnergyCap - The<WalletService>().GetCurrency("energy");
    if (missing <= 0) return {};
    const DateTime now = TimeService::UTCNow();
    std::int64_t fileTime = 0;
    StandardParser::ParseLong(account.GetLastEnergyRegenTime(), fileTime);
    const DateTime last = DateTime::FromFileTime(fileTime);
    const double perPoint = std::ceil(Constants().GetEnergyRegenTimeInHours() * 3600);
    return ((fileTime == 0 || last > now ? now : last) + TimeSpan::FromSeconds(missing * perPoint)).ToLocal();
}

static std::optional<DateTime> GetTimespanTime(const std::string& timespanId, bool isEnd)
{
    const auto next = TimeSpanHelper::TryGetNextTimeSpanDuration(TimeSpanHelper::GetTimespanData(timespanId));
    if (!next) return {};
    return (isEnd ? next->EndTime() : next->startTime).ToLocal();
}

static std::optional<DateTime> GetBountiesTime()
{
    DateTime last;
    if (!The<BountyService>().TryGetLastRemainingBountyCompletionTime(last)) return {};
    last = last.ToLocal();
    return last > TimeService::Now() ? std::optional(last) : std::nullopt;
}

static std::optional<DateTime> GetTime(const LocalNotifDataT& row)
{
    switch (row.NotifType)
    {
    case LocalNotifType::EnergyAtMax: return GetMaxEnergyTime();
    case LocalNotifType::SessionEnd: return TimeService::Now();
    case LocalNotifType::CalendarRewards:
    case LocalNotifType::DailyShopPack: return (DateTime::UtcNow().Date() + TimeSpan::FromDays(1)).ToLocal();
    case LocalNotifType::TimespanStart: return GetTimespanTime(row.Timespan, false);
    case LocalNotifType::TimespanEnd: return GetTimespanTime(row.Timespan, true);
    case LocalNotifType::AllStartedBountiesComplete: return GetBountiesTime();
    }
    return {};
}

static bool MaySchedule(const LocalNotifDataT& row, const ConditionsChecker& checker)
{
    const bool isAboutTimespan =
        row.NotifType == LocalNotifType::TimespanStart || row.NotifType == LocalNotifType::TimespanEnd;
    return checker.HasMetAllConditions(row.Condition, true) &&
           (isAboutTimespan || row.Timespan.Str().empty() || TimeSpanHelper::IsTimespanActive(row.Timespan.Str()));
}

void LocalNotificationScheduling::ScheduleNotifications()
{
    const auto* rows = AllRows<SO_LocalNotifData>();
    const auto& checker = The<ConditionsChecker>();
    auto* notifications = ServicesManager::Get<LocalNotificationsService>();
    if (!rows || !notifications) return;
    int left = 100; // devices don't keep more
    for (const LocalNotifDataT& row : *rows)
    {
        if (left == 0) return;
        const auto time = MaySchedule(row, checker) ? GetTime(row) : std::nullopt;
        if (time && notifications->ScheduleLocalNotification(
                        AddOffset(row.Offset, *time), Translate(row.TitleId), Translate(row.MessageId),
                        WriteJson(NotificationData{.Id = row.Id, .Data = row.LaunchedFromData}), row.Channel))
            left--;
    }
}
