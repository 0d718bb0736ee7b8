#include "ui/matchmaking/PvpEvent.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/quests/QuestService.h"

namespace matchmaking
{
const data::PvpEventDataT* PvpUiUtility::TryGetActivePvpEvent()
{
    const auto* events = AllRows<SO_PvpEventData>();
    if (!events) return nullptr;
    for (const std::string_view id : events->GetKeys())
        if (const auto* event = events->GetItem(id);
            event->Timespans.empty() || TimeSpanHelper::IsAnyTimespanActive(event->Timespans))
            return event;
    return nullptr;
}

std::optional<DateTime> PvpUiUtility::GetResetTime(const data::PvpEventDataT& event)
{
    if (event.ResetFrequency == data::QuestResetType::Timespan)
    {
        const auto window = TimeSpanHelper::GetCurrentActiveTimespan(event.Timespans);
        if (window) return TimeService::UTCNow() + TimeSpanHelper::GetRemainingActiveTimeSpan(window);
        return {};
    }
    return The<QuestService>().GetNextReset(event.ResetFrequency);
}

bool PvpUiUtility::CanPickMatchType()
{
    std::string condition;
    if (!Constants().TryGetConstantsItemValue("pvp_match_type_condition", "PvpUiUtility", condition))
        condition = "is_level_completed campaign_01_05";
    return The<ConditionsChecker>().HasMetACondition({Text(condition)}, false, false);
}
} // namespace matchmaking
