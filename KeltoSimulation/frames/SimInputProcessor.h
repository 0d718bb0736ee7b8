#pragma once
// Applies the commands of players, which come in input frames.
#include "KeltoSimulation/Forward.h"
#include <cstdint>
#include <span>

namespace sim
{
class SimInputProcessor
{
  public:
    explicit SimInputProcessor(ISimContext& context);

    void PushInput(std::span<const std::uint8_t> frame); // from any thread
    void ProcessInputs();
};
} // namespace sim
