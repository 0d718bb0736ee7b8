#pragma once
// The two clocks of the machine, and how a test replaces them. From any thread.
#include <cstdint>

struct Clock
{
    // Seconds since the program started; never goes back.
    static double Seconds();

    // The device's UTC time in ticks of 100 ns since the first of January of year 1. `DateTime::UtcNow()` reads it.
    static std::int64_t UtcTicks();
};

// While a ManualClock lives, both clocks stand still and only move by Advance.
class ManualClock
{
  public:
    ManualClock(); // starts at the present time
    explicit ManualClock(std::int64_t utcTicks);
    ManualClock(const ManualClock&) = delete;
    ~ManualClock();

    void Advance(double seconds);
    void SetUtcTicks(std::int64_t utcTicks);
};
