#pragma once
// Turns the time of a host's frames into whole ticks.
//
//     for (int due = clock.AdvanceAndGetTicks(frameMs); due > 0; due--) sim.Tick();
//
// The rest of the time counts towards the next tick. A long frame gives many ticks: the caller caps the frame time.

namespace sim
{
class GameClock
{
  public:
    explicit GameClock(bool isRemote) : _isRemote(isRemote) {}

    // These are floats: a tick of the battle is exactly that long.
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
