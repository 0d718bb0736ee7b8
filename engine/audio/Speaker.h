#pragma once
// The device that sounds come out of. The silent speaker remembers what it was told, so that neither the game nor a
// test has to ask whether there is a loudspeaker.
#include "engine/audio/Sound.h"

namespace engine
{
class Speaker : public ::Object
{
  public:
    // Answers a number by which the sound is known while it plays. Songs play until they are stopped. `from`: where to
    // begin, in seconds.
    virtual int Start(const Share<Sound>& sound, float volume, float pitch, double from = 0) = 0;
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
    void SetVolume(int playing, float volume) override;
    void Stop(int playing) override;

  private:
    Played* Find(int number);

    std::vector<Played> _latest;
    int _count = 0;
};
} // namespace engine
