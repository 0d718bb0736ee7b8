#pragma once
// Random numbers that don't decide battles: idle movements, lightning, the pitch of a sound. Battles have their own.
//
//     _wait = engine->Part<Chance>().Between(3.0f, 6.0f);
#include "ZorvikCore/PcgRandom.h"
#include "engine/scene/Engine.h"

namespace engine
{
class Chance : public EnginePart
{
  public:
    // Returns a random number from `low` to `high`, both included, each equally likely.
    float Between(float low, float high)
    {
        return low + (high - low) * static_cast<float>(_random.Next() / 2147483646.0);
    }
    int Between(int low, int high) { return _random.Next(low, high + 1); }

    void SetSeed(int seed) { _random = PcgRandom(seed); }
    void OnStep(Step) override {}

  private:
    PcgRandom _random;
};
} // namespace engine
