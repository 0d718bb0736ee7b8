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
// Each step calls the markers of the time that it covers, in order; meanwhile the player's time is the marker's. If a
// marker sets another time, the rest of the step is dropped, and a marker exactly there is called by the next step. So
// a stretch between two markers repeats when the second one sets the time of the first. If a marker pauses the player,
// playing goes on right behind it.
#include "engine/motion/Motion.h"
#include "engine/motion/Timeline.h"
#include "engine/ui/Signal.h"

namespace engine
{
// For components beside the player that want to hear of all markers.
struct IMarkerListener
{
    virtual ~IMarkerListener() = default;
    virtual void OnMarker(TimelinePlayer& player, const Marker& marker) = 0;
};

class TimelinePlayer : public Component, public Moving
{
    REFLECTED(TimelinePlayer)
  public:
    Signal<> stopped; // the end was reached, or Stop was called

    void SetTimeline(Share<Timeline> timeline);

    double Time() const { return _time.value_or(_initialTime); } // in seconds
    void SetTime(double seconds);                                // seen with the next step, or by Evaluate
    std::uint32_t Jumps() const { return _jumps; }               // grows whenever its time is set, not by playing
    double InitialTime() const { return _initialTime; }
    void SetInitialTime(double seconds) { _initialTime = seconds; }
    double Duration();

    // Goes on from the present time, or begins anew behind the end. The picture of that time is seen at once. If the
    // object sleeps, playing begins as soon as it wakes.
    void Play();
    void Pause();
    void Stop(); // back to the initial time
    bool IsPlaying() const { return _isPlaying; }

    void Evaluate(); // shows the picture of the present time
    void Rebuild();  // after changes to tracks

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
    std::optional<double> _time; // none: still the initial one
    bool _isPlaying = false;
    bool _isStarted = false; // played, and neither stopped nor ended since
    bool _isNew = false;     // started since the last step
    bool _isOver = false;    // its end was reached
    std::uint32_t _jumps = 0;
};
} // namespace engine
