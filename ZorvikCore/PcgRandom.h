#pragma once
// Random numbers that can be drawn again: the same seed gives the same sequence on every device, bit for bit.
//
//     PcgRandom random(seed);
//     const int bounty = random.Next(10, 21);       // 10 to 20
//
// A call that leaves no choice, such as `Next(1)`, draws nothing.
#include <cstdint>

// PCG-XSH-RR with 64 bits of state and a single stream.
class Pcg32Single
{
  public:
    explicit Pcg32Single(std::uint64_t seed);

    std::uint32_t GenerateNext();
    std::uint32_t GenerateNext(std::uint32_t bound); // below the bound, which is at least 1

  private:
    void Step();

    std::uint64_t _state = 0;
};

class PcgRandom
{
  public:
    PcgRandom(); // a seed from the clock
    explicit PcgRandom(int seed);

    // From 0 to 2147483646.
    int Next();

    // The upper limit is never returned unless it equals the lower one. Throws std::out_of_range for limits in the
    // wrong order.
    int Next(int maxValue);
    int Next(int minValue, int maxValue);

    // From 0 to below 1.
    double Sample();

  private:
    Pcg32Single _rng;
};
