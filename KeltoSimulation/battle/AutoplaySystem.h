#pragma once
// Records each battle with one lane, and replays recorded ones.
//
//     sim.Start({.battleId = id}, [&](const BattleEndData& end) { log = end.autoLog; });
//     sim.Restart({.battleId = next, .autoLog = &log}, onEnd);
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/battle/AutoPlayDirector.h"
#include "KeltoSimulation/battle/AutoPlayLogRecorder.h"

namespace sim
{
class AutoplaySystem
{
  public:
    explicit AutoplaySystem(ISimContext& context);

    // Call this when the lanes have started. Replays `toPlay` if it is given; records the battle in any case.
    void Start(const AutoplayLog* toPlay, int seed);
    void StopAutoPlay(); // the player takes over

    const AutoplaySimLog& GetLog() const { return _recorder.GetLog(); } // valid until the next start
    const AutoPlayDirector& GetDirector() const { return _director; }
    AutoState GetState() const;

  private:
    ISimContext& _context;
    AutoPlayLogRecorder _recorder;
    AutoPlayDirector _director;
    AutoState _state = AutoState::NotRunning;
};
} // namespace sim
