#include "KeltoSimulation/battle/AutoplaySystem.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/ISimContext.h"

namespace sim
{
AutoplaySystem::AutoplaySystem(ISimContext& context) : _context(context), _recorder(context), _director(context) {}

void AutoplaySystem::Start(const AutoplayLog* toPlay, int seed)
{
    _director.Stop();
    if (toPlay) _director.Start(*toPlay); // first, since `toPlay` may be the recorder's own log
    _recorder.Start(seed);
    _state = toPlay ? AutoState::AutoplayActive : AutoState::RecordingOnly;
}

AutoState AutoplaySystem::GetState() const
{
    const bool isLost = _state == AutoState::AutoplayActive && _director.HasLostWhatWasHeld();
    return isLost ? AutoState::AutoplayActiveAndDiverged : _state;
}

void AutoplaySystem::StopAutoPlay()
{
    if (_state != AutoState::AutoplayActive) return;
    _director.Stop();
    _state = AutoState::RecordingOnly;
    ClientCancelledAutoplayEvent::Fire(_context.GetEventHub());
}
} // namespace sim
