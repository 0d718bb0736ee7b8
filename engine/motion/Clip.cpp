#include "engine/motion/Clip.h"
#include "ZorvikCore/Sort.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Signal.h"
#include <algorithm>
#include <cmath>

namespace engine
{
namespace
{
struct ClipDescription
{
    RECORD(ClipDescription)
    std::map<std::string, std::string> tracks;
    std::vector<Clip::Event> events;
    std::optional<float> length; // if missing, the clip ends with its last key
    bool loops = false;
};
REFLECT(ClipDescription, void, Field(tracks), Field(events), Field(length), Field(loops))

// Parses the target of a track, such as "Bar/Fill: scale.x".
Clip::Track ReadTarget(const std::string& text)
{
    Clip::Track track;
    const auto colon = text.find(": ");
    if (colon != text.npos) track.object = text.substr(0, colon);
    track.property = colon == text.npos ? text : text.substr(colon + 2);
    const auto dot = track.property.rfind('.');
    if (dot == track.property.npos || dot + 2 != track.property.size()) return track;
    constexpr std::string_view axes = "xyz", colors = "rgba";
    const char letter = track.property.back();
    const auto axis = std::min(axes.find(letter), colors.find(letter));
    if (axis == axes.npos) return track;
    track.axis = static_cast<int>(axis);
    track.property.resize(dot);
    return track;
}

// Adds a track for each channel of the colour.
void AddColorTracks(const Clip::Track& target, const ColorCurve& colors, std::vector<Clip::Track>& tracks)
{
    constexpr float Color::* parts[] = {&Color::r, &Color::g, &Color::b, &Color::a};
    for (int axis = 0; axis < 4; axis++)
    {
        std::string text = "linear";
        for (const auto& key : colors.Keys())
            text += (&key == &colors.Keys()[0] ? " " : ", ") + std::to_string(key.time) + " " +
                    std::to_string(key.color.*parts[axis]);
        tracks.push_back(target);
        tracks.back().axis = axis;
        Curve::FromText(text, tracks.back().curve);
    }
}

std::shared_ptr<Clip> ReadClip(const AssetSource& source)
{
    auto description = source.As<ClipDescription>();
    std::vector<Clip::Track> tracks;
    float length = 0;
    for (const auto& [target, text] : description.tracks)
    {
        Clip::Track track = ReadTarget(target);
        ColorCurve colors;
        const bool isSwitch = track.property == "active"; // switches at the keys, not halfway between them
        if (Curve::FromText(isSwitch ? "step " + text : text, track.curve))
            tracks.push_back(track);
        else if (ColorCurve::FromText(text, colors))
            AddColorTracks(track, colors, tracks);
        else
            source.Report(target + ": \"" + text + "\" is no curve");
    }
    for (const auto& track : tracks) length = std::max(length, track.curve.EndTime());
    return std::make_shared<Clip>(std::move(tracks), std::move(description.events), description.length.value_or(length),
                                  description.loops);
}

const bool registered = Assets::Register<Clip>("clip", &ReadClip);
} // namespace

using ClipEvent = Clip::Event;
REFLECT(ClipEvent, void, Field(time), Field(method), Field(text))

Clip::Clip(std::vector<Track> tracks, std::vector<Event> events, float length, bool loops)
    : _tracks(std::move(tracks)), _events(std::move(events)), _length(length), _loops(loops)
{
    StableSort(_events, [](const Event& a, const Event& b) { return a.time < b.time; });
}

void Clip::CallEvents(const SceneObject& object, double from, double until, bool loops) const
{
    if (_events.empty() || from >= until) return;
    const Ref<const SceneObject> host = &object;
    const bool repeats = loops && _length > 0;
    double start = repeats ? std::floor(from / _length) * _length : 0;
    do {
        for (const Event& event : _events)
            if (host && start + event.time >= from && start + event.time < until)
                EventHandler{const_cast<SceneObject*>(host.Get()), event.method, event.text, {}}.Call({});
        start += _length;
    } while (repeats && start < until);
}
} // namespace engine
