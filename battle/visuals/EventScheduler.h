#pragma once
// Things that happen at their time in the battle, once or in a series. Time only passes here by AdvanceTime.
//
//     _overlays.Schedule({.nextTime = wave.SpawnTime, .key = address, .fire = {this, [this](int) { ... }}});
//
// Two of the same key at the same time are one.
#include "ZorvikCore/Delegate.h"
#include <string>
#include <vector>

namespace battle
{
struct ScheduledEventData
{
    float nextTime = 0; // seconds from now
    float interval = 0; // between the events of a series
    int maxCount = 1;
    std::string key;
    Delegate<void(int /*how many there were before*/)> fire;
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
