#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameController.h"
#include "battle/visuals/GameplayCameraService.h"
#include "services/GameDefs.h"

namespace battle
{
using enum GameState;

bool GameStateMachine::InGameplayState() const
{
    return _state == Normal || _state == Paused || IsBuilding(_state) || _state == DialogOpen ||
           _state == ExaminingEntity;
}

sim::TickModePreferences GameStateMachine::GetPreferredTickMode() const
{
    switch (_state)
    {
    case Paused:
    case SettingsShown:
    case GameOver:
    case Restarting:
    case WaitingForBattleEnd: return sim::TickModePreferences::Paused;
    case PlacingHero:
    case HeroRotationSelection:
    case HeroSummoning:
    case DialogOpen:
    case ExaminingEntity:
        return _controller.IsPvp() ? sim::TickModePreferences::NoPreference : sim::TickModePreferences::SlowMo;
    case Normal:
    case Inactive:
    case WaitingForBattleEndTutorial: break;
    }
    return sim::TickModePreferences::NoPreference;
}

// If the battle stops while the player turns a hero, the hero is put back first, which is a state change of its own.
void GameStateMachine::SetState(GameState state)
{
    const GameState before = _state;
    if (state == before || before == GameOver) return;
    MoveCamera(state);
    const bool stops = state == Paused || state == WaitingForBattleEnd || state == WaitingForBattleEndTutorial;
    if (stops && before == HeroRotationSelection)
        if (auto* placement = _controller.GetPlacementHelper())
            placement->OnHeroRotationSelected(data::Facing::NONE, false);
    _state = state;
    GameEvents::GameStateChanged::Fire(before, state);
}

void GameStateMachine::MoveCamera(GameState state) const
{
    auto* camera = ServicesManager::Get<GameplayCameraService>();
    const GameplayLevelData* level = _controller.GetGameplayLevelData();
    if (!camera)
        return Logger::Info("Gameplay Camera Service no longer exists", Owner::Tag10, {}, ReportingMethod::LocalOnly);
    if (!level || !GameplayCameraService::EnableCameraAutoSwitchDuringDeploy(*level)) return;
    if (state == Paused || state == SettingsShown || state == WaitingForBattleEnd) return;
    camera
        ->SetUpLevelCamera(IsBuilding(state) ? CameraPlacement::Secondary : CameraPlacement::Primary,
                           SO_GameDefs::Current().Camera.CAMERA_TRANSITION_DURATION)
        .Forget();
}
} // namespace battle
