#pragma once
// What the host of a battle decides: how fast the battle runs, and for whom.
#include "KeltoRules/BattleEnums.h"

namespace sim
{
// The simulation asks for these on every tick.
class IMasterClientTimeSettings
{
  public:
    virtual TickModePreferences GetMasterClientTickPref() const = 0;
    virtual float GetMasterClientGameTimeScale() const = 0;          // 1: normal speed
    virtual float GetMasterClientDebugModifier() const { return 1; } // a further factor, for developers

  protected:
    ~IMasterClientTimeSettings() = default;
};

struct PvpSettings
{
    bool DebugPvp = false;                  // enemies that get through do no damage
    int OverrideSecondsOfUpdateHistory = 0; // frames kept to be sent again; 15 if it is below 1
};

struct EnvSettings
{
    const IMasterClientTimeSettings& TimeSettings; // must outlive the battle
    double SimTickStep = 0.05f;                    // seconds; GameClock::GetTimeStepSeconds()
    bool IsHostedRemotely = false;                 // by the server of a match
    bool ProduceSimUpdaterReport = false;          // of the sizes of update frames, in the log
    sim::PvpSettings PvpSettings;
};
} // namespace sim
