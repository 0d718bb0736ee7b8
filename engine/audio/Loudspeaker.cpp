#include "engine/audio/Loudspeaker.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <thread>

namespace engine
{
Loudspeaker::Loudspeaker()
{
    std::thread([state = _state] {
        KeepOpen(*state);
        state->ended.Cancel();
    }).detach();
}

Loudspeaker::~Loudspeaker()
{
    _state->end.Cancel();
    _state->ended.Token().WaitFor(1); // a sound server that hangs can't keep the game from ending
    const std::lock_guard lock(_state->mutex);
    _state->playing.clear(); // the threads may still hold the rest
}

void Loudspeaker::KeepOpen(State& state)
{
    const SDL_AudioSpec wanted{.freq = Sound::Rate,
                               .format = AUDIO_F32SYS,
                               .channels = 1,
                               .samples = 2048, // half as many would crackle while the processor is busy
                               .callback = &Mix,
                               .userdata = &state};
    std::string driver; // stays the same: another one could keep a restarted sound server from using the device
    do {
        const bool isThere = SDL_AudioInit(driver.empty() ? nullptr : driver.c_str()) == 0;
        if (const auto device = isThere ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0)
        {
            driver = SDL_GetCurrentAudioDriver();
            SDL_PauseAudioDevice(device, 0);
            while (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_PLAYING && !state.end.Token().WaitFor(0.5)) {}
            SDL_CloseAudioDevice(device);
        }
        else if (driver.empty())
            Logger::Info("It stays silent", Owner::Tag10, {{"error", SDL_GetError()}});
        SDL_AudioQuit();
    } while (!driver.empty() && !state.end.Token().WaitFor(2));
}

int Loudspeaker::Start(const Share<Sound>& sound, float volume, float pitch, double from)
{
    const std::lock_guard lock(_state->mutex);
    std::erase_if(_state->playing, [](const Playing& playing) { return playing.isStopped || IsTooLate(playing); });
    _state->playing.push_back({++_count, sound, volume, pitch, volume, Clock::Seconds(), from * Sound::Rate});
    if (!sound->IsComputed()) RunOnPool([sound] { sound->Samples(); }).Forget();
    return _count;
}

bool Loudspeaker::HasBegun(int playing) const
{
    const std::lock_guard lock(_state->mutex);
    return std::any_of(_state->playing.begin(), _state->playing.end(),
                       [playing](const Playing& p) { return p.number == playing && p.sound->IsComputed(); });
}

void Loudspeaker::SetVolume(int playing, float volume)
{
    Change(playing, [volume](Playing& found) { found.volume = volume; });
}

void Loudspeaker::Stop(int playing)
{
    Change(playing, [](Playing& found) {
        found.volume = 0;
        found.isEnding = true;
        found.asked = Clock::Seconds();
    });
}

template <class F>
void Loudspeaker::Change(int number, F&& change)
{
    const std::lock_guard lock(_state->mutex);
    for (Playing& playing : _state->playing)
        if (playing.number == number) change(playing);
}

void Loudspeaker::Mix(void* state, unsigned char* bytes, int count)
{
    auto* const samples = reinterpret_cast<float*>(bytes);
    const int length = count / static_cast<int>(sizeof(float));
    std::fill_n(samples, length, 0.0f);
    auto& shared = *static_cast<State*>(state);
    const std::lock_guard lock(shared.mutex);
    for (Playing& playing : shared.playing)
        if (playing.sound->IsComputed() && !playing.isStopped)
            playing.isStopped = IsTooLate(playing) || !Add(playing, samples, length);
    for (int i = 0; i < length; i++) samples[i] = Sound::Soften(samples[i]);
}

// Without a device, effects can't begin, nor songs end. After a second both are dropped, or all of them would be heard at
// once when the device is back.
bool Loudspeaker::IsTooLate(const Playing& playing)
{
    const bool isWaiting = playing.isEnding || (!playing.sound->IsSong() && playing.place == 0);
    return isWaiting && Clock::Seconds() - playing.asked > 1;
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
    return !playing.isEnding || playing.loudness > 0.001f;
}
} // namespace engine
