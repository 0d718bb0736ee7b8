#include "widgets/CountdownText.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "toolkit/LocalizationService.h"

REFLECT(CountdownText, engine::Component, Prop(EndTime), Field(ended), Field(_formatKey, "FormatKey"),
        Field(_daysKey, "DaysKey"), Field(_timeKey, "TimeKey"), Field(_endedKey, "EndedKey"),
        Field(_keyPrefix, "KeyPrefix"))

void CountdownText::SetEndTime(DateTime endTime)
{
    _endTime = endTime;
    _hasEnded = false;
    Write();
}

void CountdownText::SetFormat(std::string format)
{
    _format = std::move(format);
    Write();
}

void CountdownText::OnEnabled()
{
    Write();
}

void CountdownText::OnFrame()
{
    if (!_hasEnded && TimeService::UTCNow().UnixSeconds() != _shownSecond) Write();
}

std::string CountdownText::TextFor(TimeSpan left) const
{
    const auto& texts = The<LocalizationService>();
    std::string text;
    if (!_keyPrefix.empty())
    {
        const char* unit = left.Days() >= 1    ? "days_and_hours_left"
                           : left.Hours() >= 1 ? "hours_and_minutes_left"
                                               : "minutes_and_seconds_left";
        texts.GetFormattedString(_keyPrefix + unit, text, {left});
    }
    else if (!_daysKey.empty() && left.Days() >= 1)
        texts.GetFormattedString(_daysKey, text, {left.Days(), left.Hours()});
    else if (!_timeKey.empty())
        texts.GetFormattedString(_timeKey, text, {left.Hours(), left.Minutes(), left.Seconds()});
    if (!text.empty()) return text;
    const std::string time = TimeSpanHelper::GetTimeSpanLeftText(left);
    if (!_format.empty()) return Format(_format, time);
    return TranslateOr(_formatKey, time, time);
}

void CountdownText::Write()
{
    auto* label = Host()->Get<ZorvikText>();
    if (!label || !ServicesManager::Has<LocalizationService>() || _endTime == DateTime()) return;
    const DateTime now = TimeService::UTCNow();
    _shownSecond = now.UnixSeconds();
    if (now < _endTime)
    {
        label->SetText(TextFor(_endTime - now));
        return;
    }
    label->SetText(_endedKey.empty() ? Format(_format, "") : Translate(_endedKey));
    if (!std::exchange(_hasEnded, true)) ended.Fire();
}
