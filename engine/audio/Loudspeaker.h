#pragma once
// The device's own loudspeaker. A thread opens it, and opens it again when it is lost: a sound server may be restarted,
// or hang.
#include "ZorvikCore/Cancellation.h"
#include "engine/audio/Speaker.h"
#include <thread>

namespace engine
{
class Loudspeaker : public Speaker
{
  public:
    Loudspeaker();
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
        float loudness;        // follows `volume` smoothly: a jump would be audible
        double asked;          // when it was to begin, or to end
        double place = 0;      // in samples
        bool isEnding = false; // as soon as it can't be heard any more
        bool isStopped = false;
    };

    void KeepOpen();
    static void Mix(void* self, unsigned char* bytes, int count); // on the audio device's thread
    static bool IsTooLate(const Playing& playing);
    static bool Add(Playing& playing, float* samples, int count);
    template <class F>
    void Change(int number, F&& change);

    mutable std::mutex _mutex; // for what is playing, which the audio device's thread changes, too
    std::vector<Playing> _playing;
    int _count = 0;
    CancellationSource _end;
    std::thread _keeper;
};
} // namespace engine
