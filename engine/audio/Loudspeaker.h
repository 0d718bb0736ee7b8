#pragma once
// The device's own loudspeaker. A thread opens it, and opens it again when it is lost: a sound server may be restarted,
// or hang.
#include "ZorvikCore/Cancellation.h"
#include "engine/audio/Speaker.h"
#include <mutex>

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

    // Shared with the threads, which may hang in the sound server longer than the game runs.
    struct State
    {
        std::mutex mutex; // for what is playing, which the audio device's thread changes, too
        std::vector<Playing> playing;
        CancellationSource end, ended;
    };

    static void KeepOpen(State& state);
    static void Mix(void* state, unsigned char* bytes, int count); // on the audio device's thread
    static bool IsTooLate(const Playing& playing);
    static bool Add(Playing& playing, float* samples, int count);
    template <class F>
    void Change(int number, F&& change);

    const std::shared_ptr<State> _state = std::make_shared<State>();
    int _count = 0;
};
} // namespace engine
