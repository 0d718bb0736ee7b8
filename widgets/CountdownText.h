#pragma once
// Beside a text: writes the time left until a moment, while the text is seen. View models hold the moment of the end:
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
    engine::Signal<> ended; // once, when the moment has come

    DateTime EndTime() const { return _endTime; }
    void SetEndTime(DateTime endTime);
    void SetFormat(std::string format); // a text with {0}, in place of the template's key; it stays when time is up

    void OnEnabled() override;
    void OnFrame() override;

  private:
    void Write();
    std::string TextFor(TimeSpan left) const;

    std::string _formatKey;         // of a text with {0}; without one only the time is written
    std::string _daysKey, _timeKey; // or of texts with days and hours, and hours, minutes and seconds
    std::string _keyPrefix;         // or "event_" for "event_days_and_hours_left" and its kin
    std::string _format;
    std::string _endedKey; // of the text that is written at the end; by default nothing
    DateTime _endTime;
    std::int64_t _shownSecond = -1;
    bool _hasEnded = false;
};
