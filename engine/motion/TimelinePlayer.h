#pragma once
// Plays a timeline (Timeline.h).
//
//     { "type": "TimelinePlayer", "timeline": "victory", "playsWhenActive": false,
//       "stopped": [ { "target": "@", "method": "OnScreenFinished" } ] }
//
//     for (auto* track : director->Tracks<AnimationTrack>())
//         if (track->Name() == "Center_Anim") track->clips.front().clip = _starsRevealAnimations[stars - 1];
//     director->Rebuild();
//     director->Play();
//
// Each step calls the markers of the time that it covers, in order; during a call, the player's time is the marker's
// (unless a `retroactive` one is called late). If a marker sets another time, the rest of the step is dropped, and a
// marker exactly at the new time is called by the next step. So a section between two markers loops if the second one
// sets the time of the first. If a marker pauses the player, playback resumes right after it.
#include "engine/motion/Motion.h"
#include "engine/motion/Timeline.h"
#include "engine/ui/Signal.h"

namespace engine
{
// Implement this in components on the player's object that need to know of all markers.
struct IMarkerListener
{
    virtual ~IMarkerListener() = default;
    virtual void OnMarker(TimelinePlayer& player, const Marker& marker) = 0;
};

class TimelinePlayer : public Component, public Moving
{
    REFLECTED(TimelinePlayer)
  public:
    Signal<> stopped; // fired at the end, and by Stop

    void SetTimeline(Share<Timeline> timeline);

    double Time() const { return _time.value_or(_initialTime); } // in seconds
    void SetTime(double seconds);                                // visible after the next step, or Evaluate
    std::uint32_t Jumps() const { return _jumps; }               // grows whenever its time is set, not by playing
    double InitialTime() const { return _initialTime; }
    void SetInitialTime(double seconds) { _initialTime = seconds; }
    double Duration();

    // Resumes from the current time, or restarts after playing to the end. The state at that time is shown at once. If
    // the object is asleep, playback starts as soon as it wakes.
    void Play();
    void Pause();
    void Stop(); // goes back to the initial time
    bool IsPlaying() const { return _isPlaying; }

    void Evaluate(); // shows the state at the current time
    void Rebuild();  // call it after changing tracks

    template <class T = TimelineTrack>
    std::vector<T*> Tracks()
    {
        Build();
        std::vector<T*> found;
        for (const auto& track : _tracks)
            if (T* fits = dynamic_cast<T*>(track.get())) found.push_back(fits);
        return found;
    }

    bool MoveOn(float seconds) override;
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void Build();
    void Rewind();
    void Call(const Marker& marker);

    Share<Timeline> _timeline;
    double _initialTime = 0;
    bool _playsWhenActive = true;

    std::vector<Owned<TimelineTrack>> _tracks;
    std::vector<Marker*> _markers; // of all tracks, in order of time
    double _duration = 0;
    std::optional<double> _time; // empty while it is still the initial one
    bool _isPlaying = false;
    bool _isStarted = false; // played, and neither stopped nor ended since
    bool _isNew = false;     // started since the last step
    bool _isOver = false;    // its end was reached
    std::uint32_t _jumps = 0;
};
} // namespace engine
