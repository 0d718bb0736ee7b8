#include "widgets/CountdownText.h"
#include "ZorvikCore/TimeService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "toolkit/LocalizationService.h"

REFLECT(CountdownText, engine::Component, Prop(EndTime), Field(ended), Field(_formatKey, "FormatKey"),
        Field(_endedKey, "EndedKey"))

void CountdownText::SetEndTime(DateTime endTime)
{
    _endTime = endTime;
    _hasEnded = false;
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

void CountdownText::Write()
{
    auto* label = Host()->Get<ZorvikText>();
    const auto* texts = ServicesManager::Get<LocalizationService>();
    if (!label || !texts || _endTime == DateTime()) return;
    const DateTime now = TimeService::UTCNow();
    _shownSecond = now.UnixSeconds();
    if (now < _endTime)
    {
        const std::string left = TimeSpanHelper::GetTimeSpanLeftText(_endTime - now, false);
        std::string text;
        if (_formatKey.empty() || !texts->GetFormattedString(_formatKey, text, {std::string_view(left)})) text = left;
        label->SetText(text);
        return;
    }
    label->SetText(_endedKey.empty() ? "" : LocalizationService::Translate(_endedKey));
    if (!std::exchange(_hasEnded, true)) ended.Fire();
}
