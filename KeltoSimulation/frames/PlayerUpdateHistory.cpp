#include "KeltoSimulation/frames/PlayerUpdateHistory.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <bit>

namespace sim
{
void PlayerUpdateHistory::AddUpdate(std::uint32_t frameNumber, frames::Bytes frame)
{
    if (frameNumber != _latestFrame + 1)
    {
        Logger::Error("Caching update frames out of order", Owner::Tag10,
                      {{"expected", std::to_string(_latestFrame + 1)}, {"actual", std::to_string(frameNumber)}});
        _count = 0;
    }
    auto& update = _updates[frameNumber % _updates.size()];
    update.reserve(std::bit_ceil(frame.size())); // with some room, since later frames here may be a little larger
    update.assign(frame.begin(), frame.end());
    _latestFrame = frameNumber;
    _count = std::min(_count + 1, _updates.size());
}

bool PlayerUpdateHistory::BuildFlatUpdates(std::uint32_t firstFrame, frames::SimUpdateFramesT& batch) const
{
    if (firstFrame > _latestFrame)
    {
        Logger::Error("First frame cannot be ahead of latest frame", Owner::Tag10,
                      {{"latest cached", std::to_string(_latestFrame)}, {"requested", std::to_string(firstFrame)}});
        return false;
    }
    const std::size_t count = std::size_t{_latestFrame} + 1 - firstFrame;
    if (count > _count)
    {
        Logger::Error("Cannot request more frames than recorded history size", Owner::Tag10,
                      {{"frames Requested", std::to_string(count)}, {"size", std::to_string(_count)}});
        return false;
    }
    batch.Updates.Clear();
    for (std::size_t i = 0; i < count; i++)
        batch.Updates.Add().SerializedData = _updates[(firstFrame + i) % _updates.size()];
    return true;
}
} // namespace sim
