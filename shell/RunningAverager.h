#pragma once
#include <cstddef>
#include <deque>

// The average of the latest values.
class RunningAverager
{
  public:
    explicit RunningAverager(std::size_t windowLength) : _windowLength(windowLength) {}

    void AddEntry(float value)
    {
        _entries.push_back(value);
        while (_entries.size() > _windowLength) _entries.pop_front();
        if (_entries.empty()) return;
        float sum = 0;
        for (const float entry : _entries) sum += entry;
        RunningAvg = sum / static_cast<float>(_entries.size());
    }

    float RunningAvg = 0;

  private:
    const std::size_t _windowLength;
    std::deque<float> _entries;
};
