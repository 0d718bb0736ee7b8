#pragma once
// Runs the simulation on this device, for every battle that isn't run by a match server.
//
//     auto* sim = ServicesManager::Set<LocalSimService>(Make<LocalSimService>());
//     const sim::SimInitResultData result = sim->Init({.levelId = level, .players = {...}});
//     sim->StartCurrentSim(localPlayer, battleId, nullptr);
//
// It runs at 20 ticks per second, whatever the frame rate; speed, slow motion and pauses are applied within the ticks.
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

    void Update(); // called each frame by the battle's session

    // Describes a player that is controlled by an AI.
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
