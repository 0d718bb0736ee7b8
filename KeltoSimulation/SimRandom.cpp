#include "KeltoSimulation/SimRandom.h"
#include "ZorvikCore/PcgRandom.h"
#include <cmath>
#include <cstdlib>
#include <limits>
#include <stdexcept>

namespace sim
{
static constexpr std::int32_t big = std::numeric_limits<std::int32_t>::max();

// Subtracts with 32-bit wraparound, and adds `big` to a negative result. Recorded battles depend on both.
static std::int32_t Subtract(std::int32_t a, std::int32_t b)
{
    const auto difference = static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
    return difference < 0 ? difference + big : difference;
}

// A subtractive generator: each number is the difference of two earlier ones.
SimRandom::SimRandom(std::optional<int> seed) : _seed(seed ? *seed : PcgRandom().Next())
{
    std::int32_t last = 161803398 - (_seed == std::numeric_limits<int>::min() ? big : std::abs(_seed));
    _state.back() = last;
    std::int32_t value = 1;
    for (std::size_t i = 1; i < 55; i++)
    {
        std::int32_t& place = _state[21 * i % 55 - 1];
        place = value;
        value = Subtract(last, value);
        last = place;
    }
    for (int pass = 0; pass < 4; pass++)
        for (std::size_t i = 0; i < 55; i++) _state[i] = Subtract(_state[i], _state[(i + 31) % 55]);
}

std::int32_t SimRandom::Next()
{
    std::int32_t& place = _state[_next];
    place = Subtract(place, _state[(_next + 21) % 55]);
    if (place == big) place--;
    _next = (_next + 1) % 55;
    return place;
}

double SimRandom::NextDouble()
{
    return Next() * (1.0 / big);
}

float SimRandom::Range(float min, float max)
{
    const auto share = static_cast<float>(NextDouble());
    return max == min ? min : std::fmod(share, max - min) + min;
}

int SimRandom::Range(int min, int max)
{
    if (max < min) throw std::out_of_range("The highest number is below the lowest");
    return min + static_cast<int>(NextDouble() * (static_cast<double>(max) - min));
}
} // namespace sim
