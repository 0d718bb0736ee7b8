#pragma once
// Reproducible random numbers: the same seed gives the same sequence on every device, bit for bit.
//
//     PcgRandom random(seed);
//     const int bounty = random.Next(10, 21);       // 10 to 20
//
// A call with only one possible result, such as `Next(1)`, doesn't advance the sequence.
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
    PcgRandom(); // takes the seed from the clock
    explicit PcgRandom(int seed);

    // Returns 0 to 2147483646.
    int Next();

    // The upper limit is never returned unless it equals the lower one. Throws std::out_of_range for limits in the
    // wrong order.
    int Next(int maxValue);
    int Next(int minValue, int maxValue);

    // Returns at least 0 and less than 1.
    double Sample();

  private:
    Pcg32Single _rng;
};
