#pragma once
// The device's own loudspeaker.
#include "engine/audio/Speaker.h"

namespace engine
{
class Loudspeaker : public Speaker
{
  public:
    Loudspeaker(); // throws if the device has none
    ~Loudspeaker() override;

    int Start(const Share<Sound>& sound, float volume, float pitch, double from = 0) override;
    bool HasBegun(int playing) const override;
    void SetVolume(int playing, float volume) override;
    void Stop(int playing) override;

  private:
    struct Playing
    {
        int number;
        Share<Sound> sound;
        float volume, pitch;
        float loudness;   // follows `volume` smoothly: a jump would be audible
        double place = 0; // in samples
        bool isStopped = false;
    };

    static void Mix(void* self, unsigned char* bytes, int count); // on the audio device's thread
    static bool Add(Playing& playing, float* samples, int count);
    template <class F>
    void Change(int number, F&& change);

    unsigned _device = 0;
    std::vector<Playing> _playing;
    int _count = 0;
};
} // namespace engine
