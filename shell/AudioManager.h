#pragma once
// Music and sounds as the player has set them. The interface asks by the events of toolkit/ui/AudioEvents.h; whoever
// has no widget calls this:
//
//     The<AudioManager>().PlaySFX("coins");
//     audio->ChangeMusicTrack("music-ingame");
//
// Volumes reach from 0 to 1.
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
    void ChangeSFXVolume(float volume, bool save = true); // without `save`, the volume holds until the next start

    void PlaySFX(const std::string& sound, float volumeMult = 1, float pitch = 1, double delay = 0);
    void PlaySFX(const SoundRequest& request);

    // Goes on where the song stopped. Does nothing if it is played already, unless it shall begin anew.
    void ChangeMusicTrack(const std::string& song, float crossfadeTime = 0, bool restartIfTheSame = false);
    void FadeMusicTrackToVolume(float targetVolume, float fadeTime);
    void PlayInstead(const std::string& song, const std::string& other); // from now on; the song itself ends that

  private:
    void OnSound(const std::string& sound, float volumeMult, float pitch) { PlaySFX(sound, volumeMult, pitch); }
    void OnRequest(const SoundRequest& request) { PlaySFX(request); }

    std::set<std::string> _missingClips; // each was logged once
    std::map<std::string, std::string> _others;
};

// The music of a place: another song instead of one that screens ask for, as long as it is there.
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

// A sound that is heard whenever its object appears:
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
