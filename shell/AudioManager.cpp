#include "shell/AudioManager.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/audio/Audio.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"

REFLECT(SongInstead, engine::Component, Field(_of), Field(_song))
REFLECT(SoundWhenShown, engine::Component, Field(_sound), Field(_volume))

static engine::Audio& Player()
{
    return engine::Engine::Current()->Part<engine::Audio>();
}

AudioManager::AudioManager()
{
    UiAudioEvents::SoundOnButtonPressed::RegisterListener<&AudioManager::OnSound>(this);
    UiAudioEvents::SoundOnButtonPressedWithAssetReference::RegisterListener<&AudioManager::OnRequest>(this);
    UiAudioEvents::SoundOnDialogOpened::RegisterListener<&AudioManager::OnRequest>(this);
    UiAudioEvents::SoundOnDialogClosed::RegisterListener<&AudioManager::OnRequest>(this);
    UiAudioEvents::SoundOnChangedInGame::RegisterListener<&AudioManager::ChangeMusicTrack>(this);
    UiAudioEvents::SoundOnChangedOutGame::RegisterListener<&AudioManager::ChangeMusicTrack>(this);
    PlaylistAudioEvents::ChangeMusicTrack::RegisterListener<&AudioManager::ChangeMusicTrack>(this);
    PlaylistAudioEvents::FadeMusicTrackToVolume::RegisterListener<&AudioManager::FadeMusicTrackToVolume>(this);

    const SO_GameDefs& defs = SO_GameDefs::Current();
    if (!HasMusicVolumeBeenSet()) ChangeMusicVolume(defs.DefaultMusicVolume);
    if (!HasSfxVolumeBeenSet()) ChangeSFXVolume(defs.DefaultSfxVolume);
}

float AudioManager::GetMusicVolume() const
{
    if (const auto stored = Player().StoredSongVolume()) return *stored;
    Logger::Warning("Music volume is returning null", Owner::Tag10, {}, ReportingMethod::LocalOnly);
    return SO_GameDefs::Current().DefaultMusicVolume;
}

float AudioManager::GetSFXVolume() const
{
    if (const auto stored = Player().StoredEffectVolume()) return *stored;
    Logger::Warning("SFX volume is returning null", Owner::Tag10, {}, ReportingMethod::LocalOnly);
    return SO_GameDefs::Current().DefaultSfxVolume;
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
    if (request.clip.empty() || _missingClips.contains(request.clip)) return;
    if (Player().Play(request.clip, request.volumeMult, request.pitch)) return;
    _missingClips.insert(request.clip);
    Logger::Error("Failed to load sounds", Owner::Tag10, {{"id1", request.identifier1}, {"id2", request.identifier2}});
}

void AudioManager::ChangeMusicTrack(const std::string& asked, float, bool restartIfTheSame)
{
    const auto other = _others.find(asked);
    const std::string& song = other == _others.end() ? asked : other->second;
    if (song.empty()) return;
    if (!Player().IsPlaying(song))
        Player().PlaySong(song);
    else if (restartIfTheSame)
        Player().PlaySong(song, engine::Audio::From::Beginning);
}

void AudioManager::PlayInstead(const std::string& song, const std::string& other)
{
    _others[song] = other;
    if (other != song && Player().IsPlaying(song)) Player().PlaySong(other);
}

void AudioManager::FadeMusicTrackToVolume(float targetVolume, float fadeTime)
{
    Player().FadeSongs(targetVolume, fadeTime);
}

// --- music of a place

void SongInstead::OnEnabled()
{
    The<AudioManager>().PlayInstead(_of, _song);
}

void SongInstead::OnDisabled()
{
    if (auto* audio = ServicesManager::Get<AudioManager>()) audio->PlayInstead(_of, _of);
}

// --- the sound of an object that appears

void SoundWhenShown::OnEnabled()
{
    StartRoutine(Play()).Forget();
}

Task<> SoundWhenShown::Play()
{
    co_await NextFrame(); // an object may be hidden as soon as it is made
    The<AudioManager>().PlaySFX(_sound, _volume);
}
