#include "widgets/PopupPrioritizer.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "services/account/PlayerMemory.h"
#include "services/calendars/TimeSpanHelper.h"
#include <algorithm>

using TriggeredPopupData = PopupPrioritizer::TriggeredPopupData;
REFLECT(TriggeredPopupData, void, Field(popupId), Field(triggerTime), Field(counter))

static const PlayerMemory shownPopups{"popup_data"};
static constexpr int secondsOfDay = 86400;

// Returns whether the time window in which the popup was shown is still running.
static bool IsRunning(const TriggeredPopupData& shown, const data::PopupPriorityDataT& row, DateTime now)
{
    std::int64_t began = 0;
    return StandardParser::ParseInt64(shown.triggerTime, began) && began != 0 &&
           (now - DateTime::FromFileTime(began)).TotalSeconds() <= row.RepeatFrequency;
}

void PopupPrioritizer::Init()
{
    _currentIndex = 0;
    _priorityData.clear();
    _playerPopupData.clear();
    const auto* rows = AllRows<SO_PopupPriorityData>();
    if (!rows) return;
    for (const auto key : rows->GetKeys()) _priorityData.push_back(rows->GetItem(key));
    StableSort(_priorityData, [](const Row* a, const Row* b) { return a->Priority < b->Priority; });

    if (!ReadJson(shownPopups.Text().value_or("[]"), _playerPopupData)) _playerPopupData.clear();
    std::erase_if(_playerPopupData, [&](const TriggeredPopupData& shown) {
        const Row* row = rows->GetItem(shown.popupId);
        return !row || !IsRunning(shown, *row, TimeService::UTCNow());
    });
}

std::string PopupPrioritizer::GetNextValidPopUp(data::PopupLocationFlags screenType, bool didLastTrigger,
                                                bool freshScreen)
{
    const DateTime now = TimeService::UTCNow();
    if (freshScreen) _currentIndex = 0;
    if (didLastTrigger && _currentIndex > 0) SaveTriggeredData(*_priorityData[_currentIndex - 1], now);
    while (_currentIndex < _priorityData.size())
    {
        const Row& row = *_priorityData[_currentIndex++];
        if (row.Location == screenType && (row.ForceShow || !didLastTrigger) && IsDue(row, now)) return row.PopupId;
    }
    return {};
}

bool PopupPrioritizer::IsDue(const Row& row, DateTime now)
{
    const auto shown = std::ranges::find(_playerPopupData, row.PopupId.Str(), &TriggeredPopupData::popupId);
    if (shown != _playerPopupData.end())
    {
        if (!IsRunning(*shown, row, now))
            _playerPopupData.erase(shown);
        else if (shown->counter >= row.RepeatNum)
            return false;
    }
    if (!row.ActiveTimespans.empty() && !TimeSpanHelper::IsAnyTimespanActive(row.ActiveTimespans)) return false;
    bool hadError = false;
    return The<ConditionsChecker>().HasMetAllConditions(row.Conditions, true, {}, &hadError) && !hadError;
}

void PopupPrioritizer::SaveTriggeredData(const Row& row, DateTime now)
{
    auto shown = std::ranges::find(_playerPopupData, row.PopupId.Str(), &TriggeredPopupData::popupId);
    if (shown == _playerPopupData.end())
    {
        const DateTime begin = row.RepeatFrequency >= secondsOfDay ? now.Date() : now;
        shown = _playerPopupData.insert(shown, {row.PopupId, std::to_string(begin.FileTime())});
    }
    shown->counter++;
    shownPopups.Set(WriteJson(_playerPopupData));
}
