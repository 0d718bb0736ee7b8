#include "engine/motion/TimelinePlayer.h"
#include "ZorvikCore/Sort.h"
#include "engine/audio/Audio.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(TimelinePlayer, Component, Field(_timeline), Field(_initialTime), Field(_playsWhenActive), Field(stopped))

void TimelinePlayer::SetTimeline(Share<Timeline> timeline)
{
    _timeline = std::move(timeline);
    _tracks.clear();
    _markers.clear();
    _jumps++;
}

void TimelinePlayer::Build()
{
    if (_timeline && _tracks.empty()) Rebuild();
}

void TimelinePlayer::Rebuild()
{
    if (_timeline && _tracks.empty()) _tracks = _timeline->MakeTracks();
    _jumps++;
    _markers.clear();
    _duration = _timeline ? _timeline->Length() : 0;
    const bool isOpen = _duration == 0;
    for (const auto& track : _tracks)
    {
        if (isOpen) _duration = std::max(_duration, track->EndTime());
        if (auto* signals = dynamic_cast<SignalTrack*>(track.get()))
            for (Marker& marker : signals->markers) _markers.push_back(&marker);
    }
    StableSort(_markers, [](const Marker* a, const Marker* b) { return a->time < b->time; });
}

double TimelinePlayer::Duration()
{
    Build();
    return _duration;
}

void TimelinePlayer::SetTime(double seconds)
{
    _time = seconds;
    _isOver = false;
    _jumps++;
}

void TimelinePlayer::Rewind()
{
    SetTime(_initialTime);
    _time.reset();
}

void TimelinePlayer::Evaluate()
{
    Build();
    for (std::size_t i = 0; i < _tracks.size(); i++) CallIn(*this, [&] { _tracks[i]->Show(*this); });
}

void TimelinePlayer::Play()
{
    if (_isOver) Rewind();
    if (!_isPlaying) _isNew = true;
    _isPlaying = _isStarted = true;
    Evaluate();
    if (IsActiveAndEnabled()) Engine::Current()->Part<Motion>().Add(Motion::Turn::Timelines, this);
}

void TimelinePlayer::Pause()
{
    if (std::exchange(_isPlaying, false)) Evaluate();
}

void TimelinePlayer::Stop()
{
    Pause();
    Rewind();
    if (std::exchange(_isStarted, false)) stopped.Fire();
}

void TimelinePlayer::OnEnabled()
{
    if (_isPlaying || _playsWhenActive) Play();
}

void TimelinePlayer::OnDisabled()
{
    _isPlaying = _isStarted = false;
    Rewind();
}

bool TimelinePlayer::MoveOn(float seconds)
{
    if (!_isPlaying) return false;
    const std::uint32_t jumps = _jumps;
    const double from = Time(), until = from + static_cast<double>(seconds);
    const bool isEnd = until >= _duration;
    const bool isNew = std::exchange(_isNew, false);
    for (std::size_t i = 0; i < _markers.size(); i++)
    {
        Marker& marker = *_markers[i];
        const bool isMissed = marker.time < from, isDue = marker.time < until || (isEnd && marker.time <= _duration);
        if (!isDue || (isMissed && !(marker.retroactive && isNew && !marker.wasCalled)) ||
            (marker.once && marker.wasCalled))
            continue;
        marker.wasCalled = true;
        if (!isMissed) _time = marker.time;
        Call(marker);
        if (!Alive() || _jumps != jumps) return _isPlaying;
        if (_isPlaying) continue;
        if (!isMissed) _time = std::nextafter(marker.time, HUGE_VAL); // right after the marker, which was called
        return false;
    }
    _time = std::min(until, _duration);
    Evaluate();
    if (isEnd && Alive() && _jumps == jumps)
    {
        _isPlaying = _isStarted = false;
        _isOver = true;
        stopped.Fire();
    }
    return _isPlaying;
}

// Calls the marker's method on the player's object, or on the nearest one above that has it.
void TimelinePlayer::Call(const Marker& marker)
{
    if (!marker.sound.empty()) Engine::Current()->Part<Audio>().Play(marker.sound, marker.volume);
    const auto& beside = Host()->Components();
    for (std::size_t i = 0; i < beside.size() && Alive(); i++)
        if (auto* listener = dynamic_cast<IMarkerListener*>(beside[i].get()))
            CallIn(*beside[i], [&] { listener->OnMarker(*this, marker); });
    if (marker.method.empty() || !Alive()) return;

    SceneObject* object = Host();
    const auto hasMethod = [&](const auto& component) { return !!ReadMember(component->Reflect(), marker.method); };
    while (object->Parent() && std::none_of(object->Components().begin(), object->Components().end(), hasMethod))
        object = object->Parent();
    EventHandler{object, marker.method, marker.text, {}}.Call({});
}
} // namespace engine
