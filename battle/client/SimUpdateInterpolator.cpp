#include "battle/client/SimUpdateInterpolator.h"
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"

namespace battle
{
using namespace frames;

bool SimUpdateInterpolator::Init(const SimUpdateFrameT& frame1, const SimUpdateFrameT& frame2)
{
    if (frame1.FrameNumber != 1 || frame2.FrameNumber != 2)
    {
        Logger::Error("SimUpdateInterpolator must be initialized with the first 2 frames", Owner::Tag10);
        return false;
    }
    _target.BuildFromUpdate(frame1, _view);
    _base = _target;
    _target.BuildFromUpdate(frame2, _view);
    _initialized = true;
    _nextExpectedFrameNumber = 3;
    _mostRecentFrameUsedAsBase = 0;
    return true;
}

void SimUpdateInterpolator::Reset()
{
    _base = {};
    _target = {};
    _nextExpectedFrameNumber = 1;
    _mostRecentFrameUsedAsBase = 0;
    _initialized = false;
}

bool SimUpdateInterpolator::CheckInitialized() const
{
    if (!_initialized) Logger::Error("Interpolator must be initialized first", Owner::Tag10);
    return _initialized;
}

void SimUpdateInterpolator::AdvanceUpdateData(const SimUpdateFrameT& newUpdate)
{
    if (!CheckInitialized()) return;
    if (newUpdate.FrameNumber != _nextExpectedFrameNumber)
        Logger::Error("Tried to push update frames into interpolator out of order", Owner::Tag10,
                      {{"expected, actual", Format("{0}, {1}", _nextExpectedFrameNumber, newUpdate.FrameNumber)}},
                      ReportingMethod::LocalOnly);
    _base = _target;
    _target.BuildFromUpdate(newUpdate, _view);
    _nextExpectedFrameNumber = newUpdate.FrameNumber + 1;
}

void SimUpdateInterpolator::PopulateFromTargetFrame(UpdateState& result) const
{
    if (CheckInitialized()) result = _target;
}

// Calls `blend` with each record of `from` that is also in `to`, and with its counterpart there.
template <class Record, class Key, class F>
static void ForEachPair(Items<Record>& from, Items<Record>& to, Key Record::* key, F blend)
{
    RecordFinder finder(to, key);
    for (Record& record : from)
        if (const Record* next = finder.Find(record.*key)) blend(record, *next);
}

void SimUpdateInterpolator::PopulateLerpFrame(float share, UpdateState& result)
{
    if (!CheckInitialized()) return;
    const float t = std::isnan(share) ? 1 : std::clamp(share, 0.0f, 1.0f);
    result = _base;
    const std::uint32_t frame = result.BaseFrame.FrameNumber;
    if (_mostRecentFrameUsedAsBase >= frame) RemoveAllTransient(result.BaseFrame);
    _mostRecentFrameUsedAsBase = frame;

    const auto move = [t](auto& unit, const auto& next) {
        unit.State.Pos = Lerp(unit.State.Pos, next.State.Pos, t);
        unit.State.Rot = Slerp(unit.State.Rot, next.State.Rot, t);
    };
    ForEachPair(result.EnemyStateData, _target.EnemyStateData, &ClientEnemyStateT::EntityHandle, move);
    ForEachPair(result.DeployedHeroState, _target.DeployedHeroState, &ClientDeployedHeroStateT::EntityHandle, move);

    // When a bar has been emptied, it jumps to its new value instead of running backwards.
    const auto fill = [t](float& bar, float next) { bar = next < bar ? next : Lerp(bar, next, t); };
    ForEachPair(result.PlayerState, _target.PlayerState, &PlayerFrameStateT::PlayerHandle,
                [&fill](PlayerFrameStateT& player, const PlayerFrameStateT& next) {
                    fill(player.NextDeploymentPointPercent, next.NextDeploymentPointPercent);
                    fill(player.NextSendMoreChargePercent, next.NextSendMoreChargePercent);
                });

    const auto goOn = [t](TimeStreamInfoT& stream, const TimeStreamInfoT& next) {
        stream.ElapsedTime = Lerp(stream.ElapsedTime, next.ElapsedTime, t);
    };
    goOn(result.MainTimeStreamState, _target.MainTimeStreamState);
    ForEachPair(result.AlteredTimestreamState, _target.AlteredTimestreamState, &TimeStreamInfoT::TimeHandle, goOn);
    ForEachPair(result.ProjectileState, _target.ProjectileState, &ProjectileFrameStateT::ProjectileHandle,
                [t](ProjectileFrameStateT& projectile, const ProjectileFrameStateT& next) {
                    projectile.PercentComplete = Lerp(projectile.PercentComplete, next.PercentComplete, t);
                });
}
} // namespace battle
