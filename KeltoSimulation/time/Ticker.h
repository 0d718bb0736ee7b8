#pragma once
// Two timers: one that ticks at intervals, and one for something that is due later.
//
//     Ticker income(2);                                        // seconds
//     currency += income.ProgressTimeAndGetTicks(dt);          // leftover time counts towards the next tick
#include "ZorvikCore/Numbers.h"
#include <cmath>
#include <utility>

namespace sim
{
class Ticker
{
  public:
    // Unless its interval is above 0, a ticker never ticks.
    explicit Ticker(float intervalInSeconds) : _interval(intervalInSeconds) {}
    void SetInterval(float intervalInSeconds) { _interval = intervalInSeconds; }

    int ProgressTimeAndGetTicks(float dt)
    {
        if (!(dt > 0) || !(_interval > 0)) return 0;
        _time += dt;
        const int ticks = ToInteger(_time / _interval);
        return ticks - std::exchange(_ticks, ticks);
    }

    // Returns the progress to the next tick, from 0 to below 1.
    float PercentToNextTick() const { return _interval > 0 ? std::fmod(_time, _interval) / _interval : 0; }

    void Reset()
    {
        _ticks = 0;
        _time = 0;
    }

  private:
    float _interval;
    int _ticks = 0;
    float _time = 0;
};

// Something that is due later. In a priority queue, the next one comes first.
struct Tickable
{
    float timeLeft = 0; // seconds

    friend bool operator<(const Tickable& a, const Tickable& b)
    {
        return a.timeLeft < b.timeLeft || (std::isnan(a.timeLeft) && !std::isnan(b.timeLeft));
    }
};
} // namespace sim
