#pragma once
// What the player hears: short effects, and one song at a time.
//
//     auto& audio = engine->Part<Audio>();
//     audio.Play("coins");
//     audio.Play("hit", 0.5f, 1.2f, 0.3);    // volume, pitch, seconds to wait
//     audio.PlaySong("home-music");          // cross-fades from the previous song, and resumes where it stopped
//
// Audio is silent until somebody gives it a loudspeaker. Unknown sounds are silent too, and logged once.
#include "engine/audio/Speaker.h"
#include <optional>

namespace engine
{
class Audio : public EnginePart
{
  public:
    enum class From
    {
        WhereItStopped,
        Beginning
    };

    Audio();
    void SetSpeaker(Owned<Speaker> speaker); // effects end, the song goes on

    // `sound` is an address; false if there is no such effect. A volume or pitch of 0 counts as 1 (not given).
    bool Play(const std::string& sound, float volume = 1, float pitch = 1, double delay = 0);

    void PlaySong(const std::string& song, From from = From::WhereItStopped);
    bool IsPlaying(const std::string& song) const;
    void FadeSongs(float volume, double seconds); // applies to the current song and later ones

    // The volumes that the player has set, from 0 to 1; empty until then. A new song volume applies at once.
    std::optional<float> StoredSongVolume() const;
    std::optional<float> StoredEffectVolume() const;
    void StoreSongVolume(float volume);
    void StoreEffectVolume(float volume);

    // The volume of effects, initially the stored one.
    void SetMasterVolume(float volume) { _masterVolume = volume; }
    float MasterVolume() const { return _masterVolume; }

    void OnStep(Step step) override;

  private:
    struct Fade
    {
        float now = 0, goal = 0, perSecond = 0;

        void To(float volume, double seconds);
        bool Step(double seconds); // returns whether it moved
    };

    struct Song
    {
        std::string name;
        int playing;
        Fade fade;
        double place; // in seconds
    };

    Share<Sound> Find(const std::string& name);
    const std::string& ChooseOneOf(const Sound& sound);
    Task<> PlayLater(Share<Sound> sound, float volume, float pitch, double delay);
    void PlayNow(const Share<Sound>& sound, float volume, float pitch);
    void UpdateSongs();

    Owned<Speaker> _speaker = Make<SilentSpeaker>();
    std::map<std::string, Share<Sound>> _effects; // by name, once played; null for unknown ones
    std::map<std::string, int> _lastOf;           // index of the variant last played, by sound
    std::map<std::string, double> _places;        // where songs stopped, in seconds
    std::vector<Song> _songs;                     // the latest is heard, the others are fading out
    Fade _songFade{1, 1}, _hush{1, 1};
    double _hushSeconds = 0; // seconds until songs get louder again
    float _songVolume = 1, _masterVolume = 1;
};
} // namespace engine
