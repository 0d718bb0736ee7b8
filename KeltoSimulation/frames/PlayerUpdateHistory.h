#pragma once
// Keeps the latest update frames of a player, for a client that missed some.
//
//     history.AddUpdate(frame.FrameNumber, bytes);
//     if (history.BuildFlatUpdates(missing, batch)) ...           // from the missing one to the latest
#include "SimUpdateDataTypes/Frames.h"
#include <vector>

namespace sim
{
class PlayerUpdateHistory
{
  public:
    explicit PlayerUpdateHistory(std::size_t size) : _updates(size) {}

    // Frame numbers must be consecutive. A gap is logged, and the history starts over with this frame.
    void AddUpdate(std::uint32_t frameNumber, frames::Bytes frame);

    // Returns false and logs an error if the history doesn't have these frames.
    bool BuildFlatUpdates(std::uint32_t firstFrame, frames::SimUpdateFramesT& batch) const;

  private:
    std::vector<std::vector<std::uint8_t>> _updates; // a ring buffer: each frame is at its number modulo the size
    std::uint32_t _latestFrame = 0;
    std::size_t _count = 0;
};
} // namespace sim
