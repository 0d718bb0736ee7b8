#include "battle/client/TimeStreams.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/UpdateState.h"
#include <cmath>

namespace battle
{
namespace
{
// Returns the seconds that have passed, or 0 if they are more than a day: a damaged frame may contain any time, and a
// listener that steps through the elapsed time would never finish.
float Passed(float before, float now)
{
    constexpr float day = 24 * 60 * 60;
    const float passed = now - before;
    return std::abs(passed) < day ? passed : 0;
}
} // namespace

float DeltaTimeContainer::GetDeltaTime(sim::TimeStreamHandle stream) const
{
    for (const auto& [altered, delta] : _altered)
        if (altered == stream) return delta;
    return _mainDelta;
}

void TimeStreamNotifier::ProcessUpdate(const UpdateState& update)
{
    try
    {
        Advance(update);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error in TimeStreamNotifier.ProcessUpdate", Owner::Tag10);
    }
}

void TimeStreamNotifier::Advance(const UpdateState& update)
{
    const frames::GameTimeInfoT& info = update.BaseFrame.GameTimeInfoItem;
    const float main = update.MainTimeStreamState.ElapsedTime;
    _deltas._mainDelta = Passed(_main, main);
    _deltas._altered.clear();
    RecordFinder before(_altered, &frames::TimeStreamInfoT::TimeHandle);
    for (const auto& stream : update.AlteredTimestreamState)
    {
        const auto* earlier = before.Find(stream.TimeHandle);
        _deltas._altered.emplace_back(stream.TimeHandle,
                                      earlier ? Passed(earlier->ElapsedTime, stream.ElapsedTime) : _deltas._mainDelta);
    }
    _altered = update.AlteredTimestreamState;
    _main = main;
    _atCombatStart = info.ElapsedTimeAtCombatStart;

    if (std::exchange(_isSlowMo, info.InSloMo) != info.InSloMo) SimSlowMoStateChangedEvent::Fire(info.InSloMo);
    SimTimeElapsedTotalEvent::Fire(_main);
    SimTimeDeltaEvent::Fire(_deltas._mainDelta);
    TimeStreamAdvancedEvent::Fire(_deltas);
}
} // namespace battle
