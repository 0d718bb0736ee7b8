#pragma once
// The frames between players and a battle: input frames with commands, and for each tick and player an update frame
// with everything that changed or happened. The records are plain structs, generated from schema/.
//
//     frames::SimUpdateFrameT frame;                                     // in the simulation, reused by each tick
//     frame.UnitPositionChangedEventDataItems.Add() = {unit.handle, x, z};
//     const frames::Bytes bytes = writer.Write(frame);
//
//     if (!frames::ReadFrame(bytes, frame)) return;                      // in the client
//     for (const auto& damaged : frame.UnitDamagedEventDataItems) ...
//
// Frames are copied by assignment and share nothing. A frame that is filled, copied or read repeatedly allocates
// nothing once it has been as large; its earlier content is gone. An unset handle means "none".
#include "SimUpdateDataTypes/records_generated.h"
#include <memory>
#include <span>

namespace frames
{
using Bytes = std::span<const std::uint8_t>;

// These return false for bytes that aren't such a frame, or lack a required field: the frame's content is then
// unusable. An invalid hero id is read as unset.
bool ReadFrame(Bytes bytes, SimInputFrameT& frame);
bool ReadFrame(Bytes bytes, SimUpdateFrameT& frame);
bool ReadFrame(Bytes bytes, SimUpdateFramesT& batch);

// Packs frames into bytes. Throws std::overflow_error if an id is too large for its field.
class FrameWriter
{
  public:
    FrameWriter();
    ~FrameWriter();

    // The bytes are valid until the next call.
    Bytes Write(const SimInputFrameT& frame);
    Bytes Write(const SimUpdateFrameT& frame);
    Bytes Write(const SimUpdateFramesT& batch);

  private:
    std::unique_ptr<struct Output> _output;
};

// Resets the frame to its initial state, but keeps its memory.
template <class Frame>
void Clear(Frame& frame)
{
    static const Frame fresh{};
    frame = fresh;
}

// Keeps only what is valid until the next frame: game, time, players, projectiles and gadgets. So a frame that is shown
// twice reports its events only once.
void RemoveAllTransient(SimUpdateFrameT& frame);
} // namespace frames
