#pragma once
// The random numbers of a battle: the same seed gives the same numbers on every device.
//
//     if (random.Range(0.0f, 1.0f) <= critChance) ...
//     int lane = random.Range(0, 3);                        // 0 to 2
#include <array>
#include <cstdint>
#include <optional>

namespace sim
{
class SimRandom
{
  public:
    explicit SimRandom(std::optional<int> seed = {}); // without a seed, it is seeded by the clock

    int GetSeed() const { return _seed; }

    // Returns a number from `min` on, always less than 1 above it, even if `max` is higher: 5 to 10 gives 5 to below 6.
    float Range(float min, float max);

    // `max` is exclusive, unless it equals `min`. Throws std::out_of_range if it is below `min`.
    int Range(int min, int max);

  private:
    std::int32_t Next();
    double NextDouble();

    int _seed;
    std::array<std::int32_t, 55> _state;
    std::size_t _next = 0;
};
} // namespace sim
