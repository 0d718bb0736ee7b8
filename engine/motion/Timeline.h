#pragma once
// Timelines: sequences of animations, activations and signals. Timeline players play them.
//
//     { "victory": { "tracks": [
//         { "type": "AnimationTrack", "name": "Center_Anim", "object": "Stars",
//           "clips": [ { "start": 0.5, "clip": "stars-1" } ] },
//         { "type": "ActivationTrack", "object": "Buttons", "clips": [ { "start": 2 } ] },
//         { "type": "SignalTrack", "markers": [
//             { "time": 0.5, "sound": "victory" }, { "time": 1.5, "method": "OnNewHeroCheckMarker" },
//             { "time": 4, "name": "HeroShowStart", "signal": "skip-to" } ] } ] } } dialogs.timelines.json
//
// Objects are named by their path below the player's object. A marker calls a method of a component on that object, or
// on the nearest ancestor that has it. One without a method can be a place to jump to, found by signal and name.
#include "engine/motion/Pose.h"
#include <limits>

namespace engine
{
class TimelinePlayer;

struct Marker
{
    RECORD(Marker)
    double time = 0;
    std::string name;
    std::string signal; // what kind of marker it is
    std::string method;
    std::string text;  // passed to the method
    std::string sound; // played when the marker is reached
    float volume = 1;
    bool retroactive = false; // called even if playback starts after the marker
    bool once = false;        // not called again after jumping back
    bool wasCalled = false;
};

// Base class of tracks. Each player has its own: code may change them, but then has to call Rebuild.
class TimelineTrack : public ::Object
{
    REFLECTED(TimelineTrack)
  public:
    const std::string& Name() const { return _name; }

    // Called in each step, and when playback starts or stops. The track asks the player if it plays, and at what time.
    virtual void Show(TimelinePlayer&) {}
    virtual double EndTime() const { return 0; }

  private:
    std::string _name;
};

class SignalTrack : public TimelineTrack
{
    REFLECTED(SignalTrack)
  public:
    std::vector<Marker> markers;

    double EndTime() const override;
};

// Base class of tracks that control an object.
class ObjectTrack : public TimelineTrack
{
    REFLECTED(ObjectTrack)
  public:
    void SetObject(SceneObject* object) { _given = object; } // overrides the one that the timeline names

  protected:
    SceneObject* Find(const TimelinePlayer& player) const;

  private:
    std::string _object;
    Ref<SceneObject> _given;
};

// Plays clips on its object. Before the first clip, the object is in that clip's first state; after a clip that
// doesn't loop, in its last. The clips' events aren't called: timelines have markers instead.
class AnimationTrack : public ObjectTrack
{
    REFLECTED(AnimationTrack)
  public:
    struct Part
    {
        RECORD(Part)
        double start = 0;
        Share<Clip> clip;
    };

    std::vector<Part> clips; // in order

    void Show(TimelinePlayer& player) override;
    double EndTime() const override;

  private:
    Ref<SceneObject> _posed;
    std::optional<Pose> _pose;
    Share<Clip> _shown;
};

// Activates its object during the clips, and deactivates it otherwise.
class ActivationTrack : public ObjectTrack
{
    REFLECTED(ActivationTrack)
  public:
    struct Part
    {
        RECORD(Part)
        double start = 0;
        double end = std::numeric_limits<double>::infinity();
    };

    std::vector<Part> clips;

    void Show(TimelinePlayer& player) override;
    double EndTime() const override;
};

class Timeline : public Asset
{
  public:
    explicit Timeline(const AssetSource& source);

    std::vector<Owned<TimelineTrack>> MakeTracks() const;
    double Length() const { return _length; } // 0: as long as its tracks

  private:
    std::shared_ptr<const nlohmann::json> _tracks;
    double _length = 0;
};
} // namespace engine
