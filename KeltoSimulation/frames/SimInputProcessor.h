#pragma once
// Applies the players' commands from their input frames, and answers requests in the tick's update frame.
//
// A player's frames are numbered from 1. A frame that comes twice or too early is dropped.
#include "KeltoRules/Events.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoSimulation/Forward.h"
#include "SimUpdateDataTypes/Frames.h"
#include <mutex>
#include <unordered_map>

namespace sim
{
class SimInputProcessor : public HubListener
{
  public:
    explicit SimInputProcessor(ISimContext& context);

    // May be called from any thread. Throws std::invalid_argument if the bytes aren't an input frame of a player.
    void PushInput(std::span<const std::uint8_t> frame);

    // Carries out the received commands. If one fails, that is logged, and the rest of its frame is refused.
    void ProcessInputs();

  private:
    class FrameRun;

    void HandleRestart();

    ISimContext& _context;
    const GridRange _selfRange{{{0, 0}}};

    std::mutex _lock; // guards the next four members
    frames::SimInputFrameT _received;
    frames::Items<frames::SimInputFrameT> _inputsToProcess;
    std::size_t _outdatedCount = 0;                                // frames at the front, from before a restart
    std::unordered_map<PlayerHandle, std::uint32_t> _latestFrames; // never iterated, so unordered

    frames::Items<frames::SimInputFrameT> _inputs; // the commands that are being processed
};
} // namespace sim
