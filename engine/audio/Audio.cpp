#include "engine/audio/Audio.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/device/Preferences.h"
#include "engine/world/Chance.h"
#include <algorithm>

namespace engine
{
constexpr const char *songVolumeKey = "MA_musicVolume", *effectVolumeKey = "MA_sfxVolume";

static Preferences& Stored()
{
    return Engine::Current()->Part<Preferences>();
}

void Audio::Fade::To(float volume, double seconds)
{
    goal = volume;
    perSecond = static_cast<float>(1 / std::max(seconds, 0.001)) * std::abs(goal - now);
}

bool Audio::Fade::Step(double seconds)
{
    if (now == goal) return false;
    const float most = perSecond * static_cast<float>(seconds);
    now += std::clamp(goal - now, -most, most);
    return true;
}

Audio::Audio() : _songVolume(StoredSongVolume().value_or(1)), _masterVolume(StoredEffectVolume().value_or(1)) {}

void Audio::SetSpeaker(Owned<Speaker> speaker)
{
    const std::string song = _songs.empty() ? std::string() : _songs.back().name;
    if (!song.empty()) _places[song] = _songs.back().place;
    _songs.clear();
    _speaker = std::move(speaker);
    if (!song.empty()) PlaySong(song);
}

Share<Sound> Audio::Find(const std::string& name)
{
    if (const auto known = _effects.find(name); known != _effects.end()) return known->second;
    const auto loaded = Engine::Current()->Part<Assets>().LoadNow<Sound>(name);
    if (!loaded) Logger::Warning("A sound is missing", Owner::Tag10, {{"error", loaded.error}});
    if (!loaded || !loaded->IsSong()) _effects[name] = loaded.result;
    return loaded.result;
}

bool Audio::Play(const std::string& sound, float volume, float pitch, double delay)
{
    auto found = Find(sound);
    if (found && found->IsInTune()) pitch = 1;
    if (found && !found->OneOf().empty()) found = Find(ChooseOneOf(*found));
    if (!found || found->IsSong()) return false;
    if (volume == 0) volume = 1;
    pitch = pitch == 0 ? 1 : std::clamp(pitch, 0.1f, 10.0f);
    if (delay > 0)
        PlayLater(found, volume, pitch, delay).Forget();
    else
        PlayNow(found, volume, pitch);
    return true;
}

// Returns any of the sound's variants except the last one played.
const std::string& Audio::ChooseOneOf(const Sound& sound)
{
    const auto& all = sound.OneOf();
    const auto count = static_cast<int>(all.size());
    int& last = _lastOf[sound.Address()];
    last = (last + Engine::Current()->Part<Chance>().Between(1, std::max(count - 1, 1))) % count;
    return all[static_cast<std::size_t>(last)];
}

Task<> Audio::PlayLater(Share<Sound> sound, float volume, float pitch, double delay)
{
    co_await Delay(delay);
    PlayNow(sound, volume, pitch);
}

void Audio::PlayNow(const Share<Sound>& sound, float volume, float pitch)
{
    _speaker->Start(sound, volume * _masterVolume, pitch);
    if (sound->Hush() == 0) return;
    _hushSeconds = sound->Hush();
    _hush.To(0.1f, 0.2);
}

void Audio::PlaySong(const std::string& song, From from)
{
    const auto found = Find(song);
    if (!found || !found->IsSong()) return;
    if (!_songs.empty()) _places[_songs.back().name] = _songs.back().place;
    for (Song& before : _songs) before.fade.To(0, found->CrossFade());
    const auto fading = std::find_if(_songs.begin(), _songs.end(), [&](const Song& s) { return s.name == song; });
    if (from == From::WhereItStopped && fading != _songs.end())
        std::rotate(fading, fading + 1, _songs.end()); // gets louder again
    else
    {
        const double place = from == From::Beginning ? 0 : _places[song];
        _songs.push_back({song, _speaker->Start(found, 0, 1, place), {}, place});
    }
    _songs.back().fade.To(1, _songs.size() == 1 ? 0 : found->CrossFade());
    UpdateSongs();
}

bool Audio::IsPlaying(const std::string& song) const
{
    return !_songs.empty() && _songs.back().name == song;
}

void Audio::FadeSongs(float volume, double seconds)
{
    _songFade.To(volume, seconds);
}

void Audio::UpdateSongs()
{
    for (const Song& song : _songs)
        _speaker->SetVolume(song.playing, song.fade.now * _songFade.now * _hush.now * _songVolume);
}

void Audio::OnStep(Step step)
{
    if (step != Step::Animation) return;
    const double seconds = MainLoop::UnscaledFrameTime();
    if (_hushSeconds > 0 && (_hushSeconds -= seconds) <= 0) _hush.To(1, 2);
    bool isMoving = _songFade.Step(seconds);
    isMoving |= _hush.Step(seconds);
    // The previous song is heard until the next one can take its place.
    const bool isComputing = !_songs.empty() && !_speaker->HasBegun(_songs.back().playing);
    for (Song& song : _songs)
    {
        song.place += seconds;
        isMoving |= !isComputing && song.fade.Step(seconds);
    }
    if (!isMoving) return;
    UpdateSongs();
    std::erase_if(_songs, [this](const Song& song) {
        const bool isOver = song.fade.now == 0 && song.fade.goal == 0;
        if (isOver) _speaker->Stop(song.playing);
        return isOver;
    });
}

std::optional<float> Audio::StoredSongVolume() const
{
    return Stored().Number(songVolumeKey);
}

std::optional<float> Audio::StoredEffectVolume() const
{
    return Stored().Number(effectVolumeKey);
}

void Audio::StoreSongVolume(float volume)
{
    Stored().Set(songVolumeKey, volume);
    _songVolume = volume;
    UpdateSongs();
}

void Audio::StoreEffectVolume(float volume)
{
    Stored().Set(effectVolumeKey, volume);
}
} // namespace engine
