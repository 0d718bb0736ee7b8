#pragma once
// Plays music and sounds at the player's volumes. The interface requests them with the events of
// toolkit/ui/AudioEvents.h; other code calls this:
//
//     The<AudioManager>().PlaySFX("coins");
//     audio->ChangeMusicTrack("music-ingame");
//
// Volumes range from 0 to 1.
#include "ZorvikCore/Services.h"
#include "engine/scene/Component.h"
#include "toolkit/ui/AudioEvents.h"
#include <map>
#include <set>

class AudioManager : public Service
{
  public:
    AudioManager();

    float GetMusicVolume() const;
    float GetSFXVolume() const;
    bool HasMusicVolumeBeenSet() const;
    bool HasSfxVolumeBeenSet() const;
    void ChangeMusicVolume(float volume, bool save = true);
    void ChangeSFXVolume(float volume, bool save = true); // without `save`, the volume lasts until the next start

    void PlaySFX(const std::string& sound, float volumeMult = 1, float pitch = 1, double delay = 0);
    void PlaySFX(const SoundRequest& request);

    // Resumes the song where it stopped. Does nothing if it is already playing, unless `restartIfTheSame`.
    void ChangeMusicTrack(const std::string& song, float crossfadeTime = 0, bool restartIfTheSame = false);
    void FadeMusicTrackToVolume(float targetVolume, float fadeTime);
    void PlayInstead(const std::string& song, const std::string& other); // until called with the same song for both

  private:
    void OnSound(const std::string& sound, float volumeMult, float pitch) { PlaySFX(sound, volumeMult, pitch); }
    void OnRequest(const SoundRequest& request) { PlaySFX(request); }

    std::set<std::string> _missingClips; // each was logged once
    std::map<std::string, std::string> _others;
};

// Replaces a song that screens ask for while this component is enabled, as for the music of a place:
//
//     { "type": "SongInstead", "of": "music-ingame", "song": "music-mine" }
class SongInstead : public engine::Component
{
    REFLECTED(SongInstead)
  public:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    std::string _of, _song;
};

// Plays a sound whenever its object appears:
//
//     { "type": "SoundWhenShown", "sound": "level-up", "volume": 0.8 }
class SoundWhenShown : public engine::Component
{
    REFLECTED(SoundWhenShown)
  public:
    void OnEnabled() override;

  private:
    Task<> Play();

    std::string _sound;
    float _volume = 1;
};
