#include "engine/audio/Speaker.h"
#include <algorithm>

namespace engine
{
int SilentSpeaker::Start(const Share<Sound>& sound, float volume, float pitch, double from)
{
    if (_latest.size() == 100) _latest.erase(_latest.begin());
    _latest.push_back({++_count, sound->Address(), volume, pitch, from});
    return _count;
}

void SilentSpeaker::SetVolume(int playing, float volume)
{
    if (Played* played = Find(playing)) played->volume = volume;
}

void SilentSpeaker::Stop(int playing)
{
    if (Played* played = Find(playing)) played->isStopped = true;
}

SilentSpeaker::Played* SilentSpeaker::Find(int number)
{
    const auto found =
        std::find_if(_latest.begin(), _latest.end(), [&](const Played& p) { return p.number == number; });
    return found == _latest.end() ? nullptr : &*found;
}
} // namespace engine
