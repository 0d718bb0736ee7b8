#pragma once
// The device that plays sounds. The silent speaker only records its calls, so neither the game nor tests have to check
// whether there is a loudspeaker.
#include "engine/audio/Sound.h"

namespace engine
{
class Speaker : public ::Object
{
  public:
    // Starts a sound at `from`, in seconds. Returns a number that identifies the sound while it plays. Songs play until
    // they are stopped.
    virtual int Start(const Share<Sound>& sound, float volume, float pitch, double from = 0) = 0;
    virtual bool HasBegun(int playing) const = 0; // a song takes up to a second to be computed
    virtual void SetVolume(int playing, float volume) = 0;
    virtual void Stop(int playing) = 0;
};

class SilentSpeaker : public Speaker
{
  public:
    struct Played
    {
        int number;
        std::string sound;
        float volume, pitch;
        double from;
        bool isStopped = false;
    };

    const std::vector<Played>& Latest() const { return _latest; } // up to a hundred

    int Start(const Share<Sound>& sound, float volume, float pitch, double from = 0) override;
    bool HasBegun(int) const override { return true; }
    void SetVolume(int playing, float volume) override;
    void Stop(int playing) override;

  private:
    Played* Find(int number);

    std::vector<Played> _latest;
    int _count = 0;
};
} // namespace engine
