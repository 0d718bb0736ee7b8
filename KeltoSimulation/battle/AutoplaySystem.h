#pragma once
// Records battles, and plays recorded ones again.
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
class AutoplaySystem
{
  public:
    explicit AutoplaySystem(ISimContext& context);

    // Before and after the lanes start.
    void PrepareAuto(const AutoplayLog& log, Player& player, LevelMap& map);
    void PrepareRecording(Player& player, LevelMap& map);
    void Start(int seed);

    void StopAutoPlay(); // the player takes over
    AutoState GetState() const;
};
} // namespace sim
