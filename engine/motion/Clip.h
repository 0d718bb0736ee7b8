#pragma once
// Clips: short animations of an object and those below it. Clip players, animators and timelines play them.
//
//     { "panel-open": { "tracks": { "scale": "0 0.6, 0.2 1.06, 0.3 1", "opacity": "0 0, 0.12 1",
//                                   "Title: move.y": "0 -40, 0.3 0", "Bar/Fill: fillAmount": "0 0, 1 1",
//                                   "Glow: color": "0 #ffe066, 0.3 #ffe06600" },
//                       "events": [ { "time": 0.2, "method": "OnLanded", "text": "soft" } ] },
//       "coin-turn": { "loops": true, "tracks": { "turn.y": "linear 0 0, 2 360" } } }              panels.clips.json
//
// A track is the path of an object and a property of it, or a property alone for the object that the clip is played on.
//
// - "move", "turn" (in degrees; alone about z) and "scale" (alone all axes), each also with .x, .y or .z: relative to
//   the object's own place and size, so that one clip serves many objects.
// - "size.x", "size.y" of a rectangle; "opacity" of the object with all below it; "active".
// - Any number, bool, vector or colour of a component by its name, or "Label.size" where several have it.
//
// Events call a method of a component on the object that the clip is played on.
#include "engine/assets/Assets.h"
#include "engine/motion/Curve.h"

namespace engine
{
class SceneObject;

class Clip : public Asset
{
  public:
    struct Track
    {
        std::string object;   // path below the object that the clip is played on; empty for that object itself
        std::string property; // such as "move"
        int axis = -1;        // which of the property's numbers; -1 for all
        Curve curve;
    };

    struct Event
    {
        RECORD(Event)
        float time = 0;
        std::string method;
        std::string text;
    };

    Clip(std::vector<Track> tracks, std::vector<Event> events, float length, bool loops);

    float Length() const { return _length; } // in seconds, never 0
    bool Loops() const { return _loops; }
    const std::vector<Track>& Tracks() const { return _tracks; }

    // Calls the events from one time up to, but not including, another. In loops, times go on beyond the clip's length.
    void CallEvents(const SceneObject& object, double from, double until, bool loops) const;

  private:
    std::vector<Track> _tracks;
    std::vector<Event> _events; // in order of time
    float _length;
    bool _loops;
};
} // namespace engine
