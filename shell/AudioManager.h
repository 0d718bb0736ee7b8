#pragma once
// Music and sounds as the player has set them. The interface asks by the events of toolkit/ui/AudioEvents.h; whoever
// has no widget calls this:
//
//     if (auto* audio = ServicesManager::Get<AudioManager>()) audio->PlaySFX("victory");
//     audio->ChangeMusicTrack("music-ingame");
//
// Volumes reach from 0 to 1.
#include "ZorvikCore/Services.h"
#include "toolkit/ui/AudioEvents.h"

class AudioManager : public Service
{
  public:
    AudioManager();

    float GetMusicVolume() const;
    float GetSFXVolume() const;
    bool HasMusicVolumeBeenSet() const;
    bool HasSfxVolumeBeenSet() const;
    void ChangeMusicVolume(float volume, bool save = true);
    void ChangeSFXVolume(float volume, bool save = true); // without `save` it is only heard

    void PlaySFX(const std::string& sound, float volumeMult = 1, float pitch = 1, double delay = 0);
    void PlaySFX(const SoundRequest& request);

    // Does nothing if it is played already, unless it shall begin anew.
    void ChangeMusicTrack(const std::string& song, float crossfadeTime = 0, bool restartIfTheSame = false);
    void FadeMusicTrackToVolume(float targetVolume, float fadeTime);
};
