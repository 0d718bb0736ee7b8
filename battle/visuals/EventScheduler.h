#pragma once
// Runs events at their time in the battle, once or in a series. Only AdvanceTime lets time pass.
//
//     _overlays.Schedule({.nextTime = wave.SpawnTime, .key = address, .fire = {this, [this](int) { ... }}});
//
// Events with the same key and time are scheduled only once.
#include "ZorvikCore/Delegate.h"
#include <string>
#include <vector>

namespace battle
{
struct ScheduledEventData
{
    float nextTime = 0; // seconds from now
    float interval = 0; // seconds between the events of a series
    int maxCount = 1;
    std::string key;
    Delegate<void(int /*how many fired before*/)> fire;
    float curTime = 0;
    int curCount = 0;
};

class EventScheduler
{
  public:
    void Schedule(ScheduledEventData event);
    void AdvanceTime(float seconds);
    void Reset() { _eventsData.clear(); }

  private:
    std::vector<ScheduledEventData> _eventsData;
};
} // namespace battle
