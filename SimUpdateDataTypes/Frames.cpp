#include "SimUpdateDataTypes/Frames.h"
#include "SimUpdateDataTypes/wire_generated.h"

namespace frames
{
template <class Table, class Frame>
static bool ReadVerified(Bytes bytes, Frame& frame)
{
    // Numbers are read in place, so the bytes must be aligned. A frame inside a message may not be.
    std::vector<std::uint8_t> aligned;
    if (reinterpret_cast<std::uintptr_t>(bytes.data()) % alignof(std::uint32_t) != 0)
        bytes = aligned = {bytes.begin(), bytes.end()};
    if (!flatbuffers::Verifier(bytes.data(), bytes.size()).VerifyBuffer<Table>(nullptr)) return false;
    Input input{16 * bytes.size()}; // 16 times, since writers may share some texts
    try
    {
        Read(input, *flatbuffers::GetRoot<Table>(bytes.data()), frame);
        return true;
    }
    catch (const std::length_error&)
    {
        return false;
    }
}

bool ReadFrame(Bytes bytes, SimInputFrameT& frame)
{
    return ReadVerified<SimInputFrame>(bytes, frame);
}

bool ReadFrame(Bytes bytes, SimUpdateFrameT& frame)
{
    return ReadVerified<SimUpdateFrame>(bytes, frame);
}

bool ReadFrame(Bytes bytes, SimUpdateFramesT& batch)
{
    return ReadVerified<SimUpdateFrames>(bytes, batch);
}

template <class Frame>
static Bytes WriteFrame(Output& output, const Frame& frame)
{
    output.builder.Clear();
    output.items.clear();
    output.builder.Finish(Write(output, frame));
    return {output.builder.GetBufferPointer(), output.builder.GetSize()};
}

FrameWriter::FrameWriter() : _output(std::make_unique<Output>()) {}

FrameWriter::~FrameWriter() = default;

Bytes FrameWriter::Write(const SimInputFrameT& frame)
{
    return WriteFrame(*_output, frame);
}

Bytes FrameWriter::Write(const SimUpdateFrameT& frame)
{
    return WriteFrame(*_output, frame);
}

Bytes FrameWriter::Write(const SimUpdateFramesT& batch)
{
    return WriteFrame(*_output, batch);
}

void RemoveAllTransient(SimUpdateFrameT& frame)
{
    SimUpdateFrameT state;
    const auto swapState = [&] {
        std::swap(frame.FrameNumber, state.FrameNumber);
        std::swap(frame.GameInfoItem, state.GameInfoItem);
        std::swap(frame.GameTimeInfoItem, state.GameTimeInfoItem);
        std::swap(frame.GadgetFrameStateItems, state.GadgetFrameStateItems);
        std::swap(frame.PlayerFrameStateItems, state.PlayerFrameStateItems);
        std::swap(frame.ProjectileFrameStateItems, state.ProjectileFrameStateItems);
    };
    swapState();
    Clear(frame);
    swapState();
}
} // namespace frames
