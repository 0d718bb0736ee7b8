#pragma once
// The latest update frames of a player, for a client that missed some.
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

    // Frames follow one another. After a gap, which is logged, the history begins anew with this frame.
    void AddUpdate(std::uint32_t frameNumber, frames::Bytes frame);

    // False, and an error in the log, for frames that the history hasn't got.
    bool BuildFlatUpdates(std::uint32_t firstFrame, frames::SimUpdateFramesT& batch) const;

  private:
    std::vector<std::vector<std::uint8_t>> _updates; // each frame at its number, modulo the size
    std::uint32_t _latestFrame = 0;
    std::size_t _count = 0;
};
} // namespace sim
