#include "engine/motion/ClipPlayer.h"
#include "engine/scene/Engine.h"
#include <cmath>
#include <limits>

namespace engine
{
REFLECT(ClipPlayer, Component, Field(_clips), Field(_playsWhenActive))

void ClipPlayer::OnEnabled()
{
    if (_playsWhenActive && !_clips.empty()) Play(_clips.front());
}

void ClipPlayer::Play(std::string_view name)
{
    for (const auto& clip : _clips)
        if (clip && clip->Address() == name) return Play(clip);
}

void ClipPlayer::Play(const Share<Clip>& clip, float wait)
{
    if (!clip || !IsActiveAndEnabled()) return;
    if (!_pose) _pose.emplace(*Host());
    TakeEnd();
    _playing = clip;
    _time = -wait;
    _pose->Begin(_pose->Bind(clip));
    Engine::Current()->Part<Motion>().Add(Motion::Turn::Clips, this);
    MoveOn(0);
}

void ClipPlayer::Stop()
{
    _playing = nullptr;
}

void ClipPlayer::OnDisabled()
{
    TakeEnd();
    Stop();
    if (_pose) _pose->Show();
}

void ClipPlayer::TakeEnd()
{
    if (_playing && !_playing->Loops()) _pose->Take(_pose->Bind(_playing), _playing->Length());
}

bool ClipPlayer::MoveOn(float seconds)
{
    if (!_playing) return false;
    const Share<Clip> clip = _playing;
    const float before = _time, length = clip->Length();
    const bool repeats = clip->Loops() && length > 0, isOver = !repeats && before + seconds >= length;
    _time = repeats ? std::fmod(before + seconds, length) : before + seconds;
    if (isOver) _playing = nullptr; // reset first, since a moved object may play the next clip
    _pose->Take(_pose->Bind(clip), _time);
    _pose->Show();
    clip->CallEvents(*Host(), before, isOver ? std::numeric_limits<float>::max() : before + seconds, repeats);
    return _playing != nullptr;
}
} // namespace engine
