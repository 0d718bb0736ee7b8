#pragma once
// What players and a battle tell each other: input frames with commands, and for each tick and player an update frame
// with what changed and happened. The records are plain structs, made from the schemas beside this file.
//
//     frames::SimUpdateFrameT frame;                                     // of the simulation, for each tick again
//     frame.UnitPositionChangedEventDataItems.Add() = {unit.handle, x, z};
//     const frames::Bytes bytes = writer.Write(frame);
//
//     if (!frames::ReadFrame(bytes, frame)) return;                      // of the client
//     for (const auto& damaged : frame.UnitDamagedEventDataItems) ...
//
// Frames are copied by assignment and share nothing. A frame that is filled, copied or read again and again allocates
// nothing once it has been as large; its earlier content is gone. An unset handle says "none".
#include "SimUpdateDataTypes/records_generated.h"
#include <memory>
#include <span>

namespace frames
{
using Bytes = std::span<const std::uint8_t>;

// False for bytes that are no such frame, or lack a required field: then the frame's content is of no use. An invalid
// hero id is read as unset.
bool ReadFrame(Bytes bytes, SimInputFrameT& frame);
bool ReadFrame(Bytes bytes, SimUpdateFrameT& frame);
bool ReadFrame(Bytes bytes, SimUpdateFramesT& batch);

// Throws std::overflow_error if an id is too large for its field.
class FrameWriter
{
  public:
    FrameWriter();
    ~FrameWriter();

    // The bytes stay until the next call.
    Bytes Write(const SimInputFrameT& frame);
    Bytes Write(const SimUpdateFrameT& frame);
    Bytes Write(const SimUpdateFramesT& batch);

  private:
    std::unique_ptr<struct Output> _output;
};

// The frame is as new, but keeps its memory.
template <class Frame>
void Clear(Frame& frame)
{
    static const Frame fresh{};
    frame = fresh;
}

// Leaves only what is true until the next frame: game, time, players, projectiles and gadgets. So a frame that is shown
// twice tells of its events once.
void RemoveAllTransient(SimUpdateFrameT& frame);
} // namespace frames
