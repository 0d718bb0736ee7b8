#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Cancellation.h"
#include <atomic>
#include <chrono>
#include <cmath>

namespace
{
constexpr std::int64_t TicksPerSecond = 10'000'000;
constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;

std::atomic<bool> manual = false;
std::atomic<std::int64_t> manualUtc = 0;
std::atomic<std::int64_t> manualSteady = 0; // ticks since the start

std::int64_t SteadyTicks()
{
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::steady_clock::now() - start).count() / 100;
}

// Reads the clock at startup, so that it counts from the start of the program.
const std::int64_t started = SteadyTicks();
} // namespace

double Clock::Seconds()
{
    return static_cast<double>(manual ? manualSteady.load() : SteadyTicks()) / TicksPerSecond;
}

std::int64_t Clock::UtcTicks()
{
    if (manual) return manualUtc;
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return UnixEpochTicks + std::chrono::duration_cast<std::chrono::nanoseconds>(sinceEpoch).count() / 100;
}

ManualClock::ManualClock() : ManualClock(Clock::UtcTicks()) {}

ManualClock::ManualClock(std::int64_t utcTicks)
{
    // Begins at a whole second, so that the halves and quarters that tests add stay exact.
    manualSteady = (SteadyTicks() / TicksPerSecond + 1) * TicksPerSecond;
    manualUtc = utcTicks;
    manual = true;
}

ManualClock::~ManualClock()
{
    manual = false;
    Timers::ClockMoved();
}

void ManualClock::Advance(double seconds)
{
    const auto ticks = std::llround(seconds * TicksPerSecond);
    manualSteady += ticks;
    manualUtc += ticks;
    Timers::ClockMoved();
}

void ManualClock::SetUtcTicks(std::int64_t utcTicks)
{
    manualUtc = utcTicks;
}
