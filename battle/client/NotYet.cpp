// What is still to come answers "nothing yet".
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoSimulation/GameSim.h"
#include "battle/client/AutoPlayService.h"
#include "battle/client/ClientInputBuffer.h"
#include "battle/client/GameController.h"
#include "battle/client/GameplayLoadingService.h"
#include "battle/client/SimViewService.h"
#include "battle/client/TickManager.h"
#include "battle/client/TimeStreams.h"
#include "battle/client/UpdateState.h"

namespace battle
{
// TickManager
TickManager::TickManager(bool) {}
void TickManager::StartTicking() {}
void TickManager::Update() {}
sim::TickModePreferences TickManager::GetActiveTickMode() const
{
    return sim::TickModePreferences::Normal;
}
float TickManager::GetGameSpeed() const
{
    return 1;
}
float TickManager::ToggleGameSpeed()
{
    return 1;
}
void TickManager::SetToFastest() {}
float TickManager::ResetGameSpeed()
{
    return 1;
}

// GameController
GameController::GameController() = default;
GameController::~GameController() = default;
void GameController::OnDestroy() {}
bool GameStateMachine::IsBuilding(GameState)
{
    return false;
}
bool GameStateMachine::InGameplayState() const
{
    return false;
}
sim::TickModePreferences GameStateMachine::GetPreferredTickMode() const
{
    return sim::TickModePreferences::NoPreference;
}
bool GameController::GameIsRunning() const
{
    return false;
}
bool GameController::InGameEndedState() const
{
    return false;
}
bool GameController::AllowActionCams() const
{
    return false;
}
bool GameController::BoostsAvailableForGameMode() const
{
    return false;
}
bool GameController::GameStartedAsAuto() const
{
    return false;
}
void GameController::SetAuto(bool) {}
LevelMapView* GameController::GetLevelMapView() const
{
    return nullptr;
}
bool GameController::TryPause(bool)
{
    return false;
}
void GameController::Unpause() {}
void GameController::ShowQuit() {}
void GameController::ShowDebug() {}
void GameController::ExamineEntity() {}
void GameController::StopEntitySelection() {}
HeroGameplayView* GameController::SelectedPlayerEntity() const
{
    return nullptr;
}
void GameController::EnterPlacementMode(HeroGameplayView&, int) {}
void GameController::OnHeroRotationSelected(data::Facing, bool) {}
void GameController::CancelHeroPlacement() {}
Task<> GameController::OnHeroSummoned(bool)
{
    return DoneTask();
}
void GameController::EndGame(bool, sim::BattleEndReason) {}
Task<> GameController::RequestRestartLevel(bool)
{
    return DoneTask();
}
bool GameController::DoesNextLevelExist() const
{
    return false;
}
void GamePlacementHelper::SetToPlacementMode(HeroGameplayView&, int) {}
void GamePlacementHelper::FreeDragPlacementHero(Vec3) {}
bool GamePlacementHelper::TryEnterRotationMode()
{
    return false;
}
void GamePlacementHelper::OnHeroRotationSelected(data::Facing, bool) {}
void GamePlacementHelper::CancelPlacement() {}

// GameplayLoadingService
std::vector<HeroUniqueId> LevelLoadData::LocalGetTeam() const
{
    return LocalHeroes;
}
LevelLoadData LevelLoadData::LocalLoad(std::string levelId, std::string teamId, std::string battleId, bool runAuto,
                                       sim::GameMode mode)
{
    return {.LvlId = levelId, .RunAuto = runAuto, .BattleId = battleId, .Mode = mode, .LocalTeamId = teamId};
}
LevelLoadData LevelLoadData::LocalLoad(std::string levelId, std::vector<HeroUniqueId> heroes, std::string battleId,
                                       bool runAuto, sim::GameMode mode)
{
    return {.LvlId = levelId, .RunAuto = runAuto, .BattleId = battleId, .Mode = mode, .LocalHeroes = heroes};
}
LevelLoadData LevelLoadData::RemoteLoad(std::string levelId, std::shared_ptr<const gamemsg::MatchInfoT> match)
{
    return {.LvlId = levelId, .Mode = sim::GameMode::PlayerVsPlayer, .RemoteMatchInfo = match};
}
std::string LoadLevelResult::DisplayCode() const
{
    return {};
}
Task<> GameplayLoadingService::LoadAndPlayLevel(LevelLoadData, Loaded, bool)
{
    return DoneTask();
}
Task<LoadLevelResult> GameplayLoadingService::LoadLevel(LevelLoadData)
{
    return DoneTask(LoadLevelResult());
}
Task<> GameplayLoadingService::PlayLoadedLevel(Loaded)
{
    return DoneTask();
}
Task<bool> GameplayLoadingService::DownloadAndLoadHeroes(std::vector<std::shared_ptr<const HeroInstance>>, std::string)
{
    return DoneTask(true);
}
std::vector<std::string> GameplayLoadingService::BuildAddressesRequiredForLevel(const GameplayLevelData&,
                                                                                const std::vector<std::string>&,
                                                                                const std::vector<std::string>&)
{
    return {};
}
void GameplayLoadingService::Cleanup(bool) {}
void GameplayLoadingService::CalcLastLoadTimeStats(int& load, int& download) const
{
    load = download = 0;
}
void GameplayLoadingService::LogGameError(std::string_view) {}

// AutoPlayService
AutoPlayService::AutoPlayService() = default;
AutoPlayService::LogStatus AutoPlayService::GetLevelAutoStatus(const std::string&) const
{
    return LogStatus::Absent;
}
std::shared_ptr<const AutoPlayServerLog> AutoPlayService::GetAutoLog(const std::string&) const
{
    return nullptr;
}
const sim::HeroSnapshot* AutoPlayService::GetHeroSnapshot(const std::string&, const HeroUniqueId&) const
{
    return nullptr;
}
Task<std::shared_ptr<const TeamInstance>> AutoPlayService::GetTeamInstanceForAutoLog(std::string, std::string, bool)
{
    return DoneTask(std::shared_ptr<const TeamInstance>());
}
Task<bool> AutoPlayService::SaveCurrentLog()
{
    return DoneTask(false);
}
bool AutoPlayService::AutoPlayIsRunning() const
{
    return false;
}
bool AutoPlayService::AutoPlayHasDiverged() const
{
    return false;
}
void AutoPlayService::TakeControl() {}
Task<TaskResult> AutoPlayService::LoadLogs(Ref<net::ServerCommunicator>)
{
    return DoneTask(TaskResult::Success());
}
} // namespace battle
