#include "battle/game/LocalSimService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/SimViewService.h"

namespace battle
{
LocalSimService::LocalSimService()
    : _sim(The<GameDataService>(), The<AbGameDataService>(),
           {.TimeSettings = *this, .SimTickStep = _clock.GetTimeStepSeconds()})
{
}

sim::SimInitPlayerInfo LocalSimService::CreateForAi(const std::string& aiLogicId)
{
    return {.playerId = "00000000-0000-0000-0000-000000000000",
            .heroes = sim::AiUtility::ExtractTeamFromLogicId(aiLogicId, The<GameDataService>()),
            .hostilityGroup = sim::HostilityGroup::PlayerGroupB,
            .aiLogicId = aiLogicId};
}

sim::SimInitResultData LocalSimService::Init(const sim::SimInitData& data)
{
    sim::SimInitResultData result = _sim.Init(data);
    if (!result.success) Logger::Error("Failed to start sim", Owner::Tag10);
    return result;
}

void LocalSimService::HurryIf(bool playsItself)
{
    if (playsItself) The<TickManager>().SetToFastest();
}

void LocalSimService::StartCurrentSim(sim::PlayerHandle localPlayer, const std::string& battleId,
                                      const sim::AutoplayLog* autoLog)
{
    HurryIf(autoLog);
    The<SimInputService>().RegisterInputReceiver(localPlayer,
                                                 SimInputService::Receiver::To<&LocalSimService::PushInput>(this));
    _sim.SubscribeToViewUpdates(localPlayer, The<SimViewService>());
    _sim.Start({.battleId = battleId, .autoLog = autoLog}, [this](const sim::BattleEndData& end) { OnSimEnd(end); });
}

void LocalSimService::RestartCurrentSim(const std::string& battleId, const sim::AutoplayLog* autoLog)
{
    HurryIf(autoLog);
    // It is enough to reset the view afterwards, because the new battle sends its first frame with the next tick.
    _sim.Restart({.battleId = battleId, .autoLog = autoLog}, [this](const sim::BattleEndData& end) { OnSimEnd(end); });
    The<SimViewService>().RestartLevel();
}

void LocalSimService::EndCurrentSim(sim::BattleEndReason reason, const std::vector<sim::PlayerHandle>& winners)
{
    _sim.ForceEndSim(reason, winners);
}

void LocalSimService::PushInput(frames::Bytes frame, std::uint32_t)
{
    _sim.PushInputFrame(frame);
}

void LocalSimService::OnSimEnd(const sim::BattleEndData& end)
{
    ClientBattleEndEvent::Fire(end);
}

void LocalSimService::Update()
{
    if (_sim.GetSimState() != sim::SimControllerState::Running) return;
    for (int due = _clock.AdvanceAndGetTicks(MainLoop::FrameTime() * 1000); due > 0 && Alive(); due--) try
        {
            _sim.Tick();
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Exception in local game tick", Owner::Tag10);
        }
}

sim::TickModePreferences LocalSimService::GetMasterClientTickPref() const
{
    return The<TickManager>().GetActiveTickMode();
}

float LocalSimService::GetMasterClientGameTimeScale() const
{
    return The<TickManager>().GetGameSpeed();
}

float LocalSimService::GetMasterClientDebugModifier() const
{
    return The<TickManager>().GetDebugModifier();
}
} // namespace battle
