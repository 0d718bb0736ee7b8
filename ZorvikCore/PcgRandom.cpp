#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/Clock.h"
#include <bit>
#include <stdexcept>
#include <string>

Pcg32Single::Pcg32Single(std::uint64_t seed)
{
    Step();
    _state += seed;
    Step();
}

void Pcg32Single::Step()
{
    _state = _state * 0x5851F42D4C957F2D + 0x14057B7EF767814F;
}

std::uint32_t Pcg32Single::GenerateNext()
{
    const auto shifted = static_cast<std::uint32_t>((_state ^ (_state >> 18)) >> 27);
    const auto rotation = static_cast<int>(_state >> 59);
    Step();
    return std::rotr(shifted, rotation);
}

std::uint32_t Pcg32Single::GenerateNext(std::uint32_t bound)
{
    // The lowest values are drawn again, so that each remainder is equally likely.
    const std::uint32_t threshold = -bound % bound;
    while (true)
        if (const std::uint32_t value = GenerateNext(); value >= threshold) return value % bound;
}

PcgRandom::PcgRandom() : PcgRandom(static_cast<int>(Clock::UtcTicks() / 10'000)) {}

PcgRandom::PcgRandom(int seed) : _rng(static_cast<std::uint32_t>(seed)) {}

int PcgRandom::Next()
{
    return static_cast<int>(_rng.GenerateNext(0x7FFFFFFF));
}

int PcgRandom::Next(int maxValue)
{
    if (maxValue < 0) throw std::out_of_range("maxValue must be non-negative");
    return Next(0, maxValue);
}

int PcgRandom::Next(int minValue, int maxValue)
{
    if (maxValue < minValue)
        throw std::out_of_range("maxValue must be greater than minValue (" + std::to_string(minValue) + ")");
    const std::uint32_t range = static_cast<std::uint32_t>(maxValue) - static_cast<std::uint32_t>(minValue);
    if (range < 2) return minValue;
    return static_cast<int>(static_cast<std::uint32_t>(minValue) + _rng.GenerateNext(range));
}

double PcgRandom::Sample()
{
    return _rng.GenerateNext() * 0x1p-32;
}
