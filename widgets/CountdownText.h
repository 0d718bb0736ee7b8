#pragma once
// Writes the time left until EndTime into the text beside it, while the text is visible. View models hold the time:
//
//     { "type": "CountdownText", "FormatKey": "label_ends_in" }, { "type": "OneWayBinding", "Property": "EndTime",
//       "Target": "@./", "TargetProperty": "EndTime" }
//
//     _left->SetEndTime(calendar.End);
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Signal.h"
#include "toolkit/ui/ZorvikText.h"

class CountdownText : public engine::Component, public engine::IFrameStep
{
    REFLECTED(CountdownText)
  public:
    engine::Signal<> ended; // fired once, when time is up

    DateTime EndTime() const { return _endTime; }
    void SetEndTime(DateTime endTime);
    void SetFormat(std::string format); // a text with {0}, in place of the template's key; at the end, {0} is empty

    void OnEnabled() override;
    void OnFrame() override;

  private:
    void Write();
    std::string TextFor(TimeSpan left) const;

    std::string _formatKey;         // of a text with {0}; without one only the time is written
    std::string _daysKey, _timeKey; // or of texts for days and hours, and for hours, minutes and seconds
    std::string _keyPrefix;         // or "event_" for "event_days_and_hours_left" and its kin
    std::string _format;
    std::string _endedKey; // of the text that is shown at the end; by default there is none
    DateTime _endTime;
    std::int64_t _shownSecond = -1;
    bool _hasEnded = false;
};
