#pragma once
// The machine's two clocks, which a test can replace. May be called from any thread.
#include <cstdint>

struct Clock
{
    // Seconds since the program started; never goes back.
    static double Seconds();

    // The device's UTC time in ticks of 100 ns since 1 January of year 1. `DateTime::UtcNow()` reads it.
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
