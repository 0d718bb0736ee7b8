#pragma once
// Converts the host's frame times into whole ticks.
//
//     for (int due = clock.AdvanceAndGetTicks(frameMs); due > 0; due--) sim.Tick();
//
// Leftover time counts towards the next tick. A long frame gives many ticks: the caller caps the frame time.

namespace sim
{
class GameClock
{
  public:
    explicit GameClock(bool isRemote) : _isRemote(isRemote) {}

    // The seconds are float literals, so that the result is exactly the length of the battle's tick.
    double GetTimeStepSeconds() const { return _isRemote ? 0.1f : 0.05f; }
    double GetTimeStepMs() const { return _isRemote ? 100 : 50; }

    int AdvanceAndGetTicks(double frameMs)
    {
        int ticks = 0;
        for (_accumulator += frameMs; _accumulator >= GetTimeStepMs(); ticks++) _accumulator -= GetTimeStepMs();
        return ticks;
    }

  private:
    bool _isRemote;
    double _accumulator = 0; // milliseconds
};
} // namespace sim
