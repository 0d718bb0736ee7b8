#pragma once
// The settings of a battle's host, such as how fast the battle runs.
#include "KeltoRules/BattleEnums.h"

namespace sim
{
// The speed at which the host wants the battle to run. The simulation asks for it on every tick.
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
    bool DebugPvp = false;                  // enemies that get through do no damage to the player
    int OverrideSecondsOfUpdateHistory = 0; // seconds of frames kept for resending; below 1: 15
};

struct EnvSettings
{
    const IMasterClientTimeSettings& TimeSettings; // must outlive the battle
    double SimTickStep = 0.05f;                    // seconds; GameClock::GetTimeStepSeconds()
    bool IsHostedRemotely = false;                 // the battle runs on a match server
    bool ProduceSimUpdaterReport = false;          // logs the sizes of update frames
    sim::PvpSettings PvpSettings;
};
} // namespace sim
