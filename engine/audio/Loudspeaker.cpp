#include "engine/audio/Loudspeaker.h"
#include "ZorvikCore/MainLoop.h"
#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace engine
{
Loudspeaker::Loudspeaker()
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) throw std::runtime_error(SDL_GetError());
    const SDL_AudioSpec wanted{.freq = Sound::Rate,
                               .format = AUDIO_F32SYS,
                               .channels = 1,
                               .samples = 2048, // half as many would crackle while the processor is busy
                               .callback = &Mix,
                               .userdata = this};
    _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!_device)
    {
        const std::string error = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        throw std::runtime_error(error);
    }
    SDL_PauseAudioDevice(_device, 0);
}

Loudspeaker::~Loudspeaker()
{
    SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int Loudspeaker::Start(const Share<Sound>& sound, float volume, float pitch, double from)
{
    SDL_LockAudioDevice(_device);
    std::erase_if(_playing, [](const Playing& playing) { return playing.isStopped; });
    _playing.push_back({++_count, sound, volume, pitch, volume, from * Sound::Rate});
    SDL_UnlockAudioDevice(_device);
    if (!sound->IsComputed()) RunOnPool([sound] { sound->Samples(); }).Forget();
    return _count;
}

bool Loudspeaker::HasBegun(int playing) const
{
    return std::any_of(_playing.begin(), _playing.end(),
                       [playing](const Playing& p) { return p.number == playing && p.sound->IsComputed(); });
}

void Loudspeaker::SetVolume(int playing, float volume)
{
    Change(playing, [volume](Playing& found) { found.volume = volume; });
}

void Loudspeaker::Stop(int playing)
{
    Change(playing, [](Playing& found) { found.isStopped = true; });
}

template <class F>
void Loudspeaker::Change(int number, F&& change)
{
    SDL_LockAudioDevice(_device);
    for (Playing& playing : _playing)
        if (playing.number == number) change(playing);
    SDL_UnlockAudioDevice(_device);
}

void Loudspeaker::Mix(void* self, unsigned char* bytes, int count)
{
    auto* const samples = reinterpret_cast<float*>(bytes);
    const int length = count / static_cast<int>(sizeof(float));
    std::fill_n(samples, length, 0.0f);
    for (Playing& playing : static_cast<Loudspeaker*>(self)->_playing)
        if (playing.sound->IsComputed() && !playing.isStopped) playing.isStopped = !Add(playing, samples, length);
    for (int i = 0; i < length; i++) samples[i] = Sound::Soften(samples[i]);
}

// Mixes a sound into the samples. Returns false once the sound is over.
bool Loudspeaker::Add(Playing& playing, float* samples, int count)
{
    const std::vector<float>& from = playing.sound->Samples();
    for (int i = 0; i < count; i++)
    {
        auto at = static_cast<std::size_t>(playing.place);
        if (at >= from.size())
        {
            if (!playing.sound->IsSong() || from.empty()) return false;
            playing.place = std::fmod(playing.place, from.size());
            at = static_cast<std::size_t>(playing.place);
        }
        playing.loudness += (playing.volume - playing.loudness) * 0.002f;
        samples[i] += from[at] * playing.loudness;
        playing.place += playing.pitch;
    }
    return true;
}
} // namespace engine
