#pragma once
// The simulation on this device: of every battle that no match server runs.
//
//     auto* sim = ServicesManager::Set<LocalSimService>(Make<LocalSimService>());
//     const sim::SimInitResultData result = sim->Init({.levelId = level, .players = {...}});
//     sim->StartCurrentSim(localPlayer, battleId, nullptr);
//
// It runs at 20 ticks a second, whatever the screen does; speed, slow motion and pauses are inside of the ticks.
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/time/GameClock.h"
#include "SimUpdateDataTypes/Frames.h"
#include "ZorvikCore/Services.h"

namespace battle
{
class LocalSimService : public Service, public sim::IMasterClientTimeSettings
{
  public:
    LocalSimService();

    sim::SimInitResultData Init(const sim::SimInitData& data);
    void StartCurrentSim(sim::PlayerHandle localPlayer, const std::string& battleId, const sim::AutoplayLog* autoLog);
    void RestartCurrentSim(const std::string& battleId, const sim::AutoplayLog* autoLog);
    void EndCurrentSim(sim::BattleEndReason reason, const std::vector<sim::PlayerHandle>& winners);

    void Update(); // in each frame, by the battle's session

    // A player whom the computer plays.
    static sim::SimInitPlayerInfo CreateForAi(const std::string& aiLogicId);

  private:
    sim::TickModePreferences GetMasterClientTickPref() const override;
    float GetMasterClientGameTimeScale() const override;
    float GetMasterClientDebugModifier() const override;

    void PushInput(frames::Bytes frame, std::uint32_t frameNumber);
    void OnSimEnd(const sim::BattleEndData& end);
    static void HurryIf(bool playsItself);

    sim::GameClock _clock{false};
    sim::GameSim _sim;
};
} // namespace battle
