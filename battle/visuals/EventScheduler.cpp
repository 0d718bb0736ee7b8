#include "battle/visuals/EventScheduler.h"
#include <algorithm>
#include <cmath>

namespace battle
{
void EventScheduler::Schedule(ScheduledEventData event)
{
    const auto isSame = [&event](const ScheduledEventData& other) {
        return other.key == event.key && std::abs(other.nextTime - other.curTime - event.nextTime) < 0.001f;
    };
    if (std::ranges::none_of(_eventsData, isSame)) _eventsData.push_back(std::move(event));
}

void EventScheduler::AdvanceTime(float seconds)
{
    for (std::size_t i = 0; i < _eventsData.size(); i++) // an event may schedule others
    {
        ScheduledEventData& event = _eventsData[i];
        event.curTime += seconds;
        if (event.curTime <= event.nextTime) continue;
        event.nextTime = event.curTime + event.interval;
        const auto fire = event.fire;
        fire(event.curCount++);
    }
    std::erase_if(_eventsData, [](const ScheduledEventData& event) { return event.curCount >= event.maxCount; });
}
} // namespace battle
