#pragma once
// Timelines: sequences of movements, switches and signals. Timeline players play them.
//
//     { "victory": { "tracks": [
//         { "type": "AnimationTrack", "name": "Center_Anim", "object": "Stars",
//           "clips": [ { "start": 0.5, "clip": "stars-1" } ] },
//         { "type": "ActivationTrack", "object": "Buttons", "clips": [ { "start": 2 } ] },
//         { "type": "SignalTrack", "markers": [
//             { "time": 0.5, "sound": "victory" }, { "time": 1.5, "method": "OnNewHeroCheckMarker" },
//             { "time": 4, "name": "HeroShowStart", "signal": "skip-to" } ] } ] } } dialogs.timelines.json
//
// Objects are named by their path below the player's. A marker calls a method of a component on the player's object, or
// on the nearest above that has it. Without a method it is a place to jump to: code finds it by its signal and name.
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
    std::string text;  // for the method
    std::string sound; // that is played
    float volume = 1;
    bool retroactive = false; // called even if playing starts behind the marker
    bool once = false;        // not again after jumps back
    bool wasCalled = false;
};

// Each player has its own tracks: code may change them, and then calls Rebuild.
class TimelineTrack : public ::Object
{
    REFLECTED(TimelineTrack)
  public:
    const std::string& Name() const { return _name; }

    // Called in each step, and when playing stops. The track asks the player whether it plays, and at what time.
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

// Tracks that do something with an object.
class ObjectTrack : public TimelineTrack
{
    REFLECTED(ObjectTrack)
  public:
    void SetObject(SceneObject* object) { _given = object; } // in place of the one that the timeline names

  protected:
    SceneObject* Find(const TimelinePlayer& player) const;

  private:
    std::string _object;
    Ref<SceneObject> _given;
};

// Before the first clip the object is as that clip begins, behind a clip as it ends. The clips' events aren't called:
// timelines have markers.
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

// The object is active within its clips only.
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
