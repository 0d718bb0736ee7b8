#pragma once
// Loops within timelines.
//
//     { "type": "TimeTrack", "clips": [ { "start": 1, "end": 3.8, "timesToLoop": -1 } ] }      forever
//     { "type": "SignalTrack", "markers": [ { "time": 4, "signal": "loop", "text": "2.5 3" } ] }
//
// The marker jumps back by 2.5 seconds, three times; without the second number, once. This needs a TimelineManager on
// the TimelinePlayer's object.
#include "engine/motion/TimelinePlayer.h"

namespace collectibles
{
struct TimeClip
{
    RECORD(TimeClip)
    double start = 0, end = 0;
    int timesToLoop = 1; // below 0: forever

    int loopCount = 0;
    bool isWithin = false;
};

// Jumps back when playback reaches a clip's end. Pausing, or jumping out of the clip, ends the loop.
class TimeTrack : public engine::TimelineTrack
{
    REFLECTED(TimeTrack)
  public:
    std::vector<TimeClip> clips;

    void Show(engine::TimelinePlayer& player) override;
    double EndTime() const override;

  private:
    std::uint32_t _jumps = 0;
};

class TimelineManager : public engine::Component, public engine::IMarkerListener
{
    REFLECTED(TimelineManager)
  public:
    void OnMarker(engine::TimelinePlayer& player, const engine::Marker& marker) override;

  private:
    std::map<const engine::Marker*, int> _loopMarkerCounter; // jumps so far
};
} // namespace collectibles
