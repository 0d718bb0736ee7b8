#include "shell/AudioManager.h"
#include "engine/audio/Audio.h"

static engine::Audio& Player()
{
    return engine::Engine::Current()->Part<engine::Audio>();
}

AudioManager::AudioManager() = default;

float AudioManager::GetMusicVolume() const
{
    return Player().StoredSongVolume().value_or(1);
}

float AudioManager::GetSFXVolume() const
{
    return Player().StoredEffectVolume().value_or(1);
}

bool AudioManager::HasMusicVolumeBeenSet() const
{
    return Player().StoredSongVolume().has_value();
}

bool AudioManager::HasSfxVolumeBeenSet() const
{
    return Player().StoredEffectVolume().has_value();
}

void AudioManager::ChangeMusicVolume(float volume, bool save)
{
    if (save) Player().StoreSongVolume(volume);
}

void AudioManager::ChangeSFXVolume(float volume, bool save)
{
    if (save) Player().StoreEffectVolume(volume);
    Player().SetMasterVolume(volume);
}

void AudioManager::PlaySFX(const std::string& sound, float volumeMult, float pitch, double delay)
{
    Player().Play(sound, volumeMult, pitch, delay);
}

void AudioManager::PlaySFX(const SoundRequest& request)
{
    if (!request.clip.empty()) PlaySFX(request.clip, request.volumeMult, request.pitch);
}

void AudioManager::ChangeMusicTrack(const std::string& song, float, bool restartIfTheSame)
{
    if (!song.empty() && (restartIfTheSame || !Player().IsPlaying(song))) Player().PlaySong(song);
}

void AudioManager::FadeMusicTrackToVolume(float targetVolume, float fadeTime)
{
    Player().FadeSongs(targetVolume, fadeTime);
}
