#include "engine/motion/Timeline.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace engine
{
using AnimationPart = AnimationTrack::Part;
using ActivationPart = ActivationTrack::Part;
REFLECT(Marker, void, Field(time), Field(name), Field(signal), Field(method), Field(text), Field(sound), Field(volume),
        Field(retroactive), Field(once))
REFLECT(TimelineTrack, void, Field(_name))
REFLECT(SignalTrack, TimelineTrack, Field(markers))
REFLECT(ObjectTrack, TimelineTrack, Field(_object))
REFLECT(AnimationPart, void, Field(start), Field(clip))
REFLECT(AnimationTrack, ObjectTrack, Field(clips))
REFLECT(ActivationPart, void, Field(start), Field(end))
REFLECT(ActivationTrack, ObjectTrack, Field(clips))

static const bool registered = Assets::Register<Timeline>(
    "timeline", [](const AssetSource& source) { return std::make_shared<Timeline>(source); });

Timeline::Timeline(const AssetSource& source)
    : _tracks(std::make_shared<const json>(source.json.at("tracks"))), _length(source.json.value("length", 0.0))
{
}

std::vector<Owned<TimelineTrack>> Timeline::MakeTracks() const
{
    return AssetSource{Address(), *_tracks, Engine::Current()->Part<Assets>()}.Objects<TimelineTrack>(*_tracks);
}

double SignalTrack::EndTime() const
{
    double end = 0;
    for (const Marker& marker : markers) end = std::max(end, marker.time);
    return end;
}

SceneObject* ObjectTrack::Find(const TimelinePlayer& player) const
{
    if (_given) return _given.Get();
    return _object.empty() ? player.Host() : player.Host()->FindChild(_object);
}

static float TimeIn(const Clip& clip, double seconds)
{
    const auto time = static_cast<float>(std::max(0.0, seconds));
    return clip.Loops() ? std::fmod(time, clip.Length()) : time;
}

void AnimationTrack::Show(TimelinePlayer& player)
{
    SceneObject* object = Find(player);
    if (!object || clips.empty()) return;
    if (_posed.Get() != object)
    {
        if (_pose)
        {
            _pose->Rest();
            _pose->Show();
        }
        _posed = object;
        _pose.emplace(*object);
        _shown = nullptr;
    }
    std::size_t now = 0;
    for (std::size_t i = 0; i < clips.size(); i++)
        if (clips[i].start <= player.Time()) now = i;
    const Share<Clip>& playing = clips[now].clip;
    if (!playing) return;
    const int clip = _pose->Bind(playing);
    if (std::exchange(_shown, playing) != playing)
    {
        // Applies the end states of all earlier clips, since frames may have skipped them.
        for (std::size_t i = 0; i < now; i++)
            if (const auto& before = clips[i].clip)
                _pose->Take(_pose->Bind(before), TimeIn(*before, clips[i + 1].start - clips[i].start));
        _pose->Begin(clip);
    }
    _pose->Take(clip, TimeIn(*playing, player.Time() - clips[now].start));
    _pose->Show();
}

double AnimationTrack::EndTime() const
{
    double end = 0;
    for (const Part& part : clips)
        if (part.clip) end = std::max(end, part.start + static_cast<double>(part.clip->Length()));
    return end;
}

void ActivationTrack::Show(TimelinePlayer& player)
{
    SceneObject* object = Find(player);
    const auto isWithin = [&](const Part& part) { return player.Time() >= part.start && player.Time() < part.end; };
    if (object) object->SetActive(std::any_of(clips.begin(), clips.end(), isWithin));
}

double ActivationTrack::EndTime() const
{
    double end = 0;
    for (const Part& part : clips) end = std::max(end, std::isfinite(part.end) ? part.end : part.start);
    return end;
}
} // namespace engine
