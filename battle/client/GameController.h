#pragma once
// What the player may do in the battle at this moment, and what comes of it: he pauses, places heroes, looks at units,
// wins, loses or leaves.
//
//     auto* game = ServicesManager::Get<GameController>();
//     if (game && game->State() == GameState::Normal) game->EnterPlacementMode(hero, touchId);
//
//     GameEvents::GameStateChanged::RegisterListener<&Sidebar::OnStateChanged>(this);
//
// It is there as long as a battle is loaded.
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Services.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/GamePlacementHelper.h"
#include "services/above/ITutorialLoader.h"

namespace data
{
struct LevelDataT;
}

namespace engine
{
class SceneObject;
}

namespace gamemsg
{
struct EndBattleResponseT;
struct StartBattleResponseT;
} // namespace gamemsg

namespace sim
{
struct BattleEndData;
struct SimInitResultPlayerData;
} // namespace sim

namespace battle
{
class GameController;
struct LevelLoadData;

enum class GameState : std::int32_t
{
    Normal,
    Paused,
    SettingsShown, // paused behind a dialog
    GameOver,      // the result is shown; only a restart leads out
    PlacingHero,
    HeroRotationSelection,
    HeroSummoning,
    DialogOpen,
    ExaminingEntity,
    Restarting,
    Inactive,                    // there is no battle
    WaitingForBattleEnd,         // for the server's result
    WaitingForBattleEndTutorial, // a tutorial holds the end
};

// A battle isn't started again: the player lacks what it costs.
struct NotEnoughCurrencyEvent : Event<NotEnoughCurrencyEvent>
{
};

class GameStateMachine
{
  public:
    explicit GameStateMachine(const GameController& controller) : _controller(controller) {}

    GameState GetState() const { return _state; }
    void SetState(GameState state);                            // tells everybody, and moves the camera
    void SetStateInternal(GameState state) { _state = state; } // tells nobody

    static bool IsBuilding(GameState state); // a hero is being placed
    bool IsBuilding() const { return IsBuilding(_state); }
    bool InGameplayState() const;
    sim::TickModePreferences GetPreferredTickMode() const;

  private:
    void MoveCamera(GameState state) const;

    const GameController& _controller;
    GameState _state = GameState::Inactive;
};

class GameController : public Service, public ITutorialLoader
{
  public:
    GameController();
    ~GameController() override;
    void OnDestroy() override;

    // --- how things are
    GameState State() const { return _state.GetState(); }
    bool IsActive() const { return State() != GameState::Inactive; }
    bool InGameplayState() const { return _state.InGameplayState(); }
    bool GameIsRunning() const;
    bool InGameEndedState() const;
    sim::TickModePreferences GetPreferredTickMode() const { return _state.GetPreferredTickMode(); }
    bool AllowActionCams() const;
    bool BoostsAvailableForGameMode() const;
    bool GameStartedAsAuto() const; // the battle plays itself
    void SetAuto(bool isAuto);

    const data::LevelDataT* GetLevelData() const { return _levelData; } // nothing before it is loaded
    const GameplayLevelData* GetGameplayLevelData() const
    {
        return _gameplayLevelData ? &*_gameplayLevelData : nullptr;
    }
    bool IsPvp() const { return _gameplayLevelData && _gameplayLevelData->IsPvp(); }
    LevelMapView* GetLevelMapView() const;

    // --- pausing. A match goes on all the same.
    bool TryPause(bool isSettingsScreen); // false when the battle is over
    void Unpause();
    void ShowQuit();
    void ShowDebug();

    // --- looking at units
    void ExamineEntity();
    void StopEntitySelection();

    // --- placing heroes
    GamePlacementHelper* GetPlacementHelper() const { return _placement.get(); }
    HeroGameplayView* SelectedPlayerEntity() const; // who is being placed, or nothing
    void EnterPlacementMode(HeroGameplayView& hero, int touchId = GamePlacementHelper::NO_TOUCH);
    void OnHeroRotationSelected(data::Facing facing, bool stillSummoning);
    void CancelHeroPlacement();
    Task<> OnHeroSummoned(bool success);

    // --- the end, and on from there
    void EndGame(bool win, sim::BattleEndReason reason);
    Task<> RequestRestartLevel(bool triggersReplayTutorial);
    bool DoesNextLevelExist() const;

    // --- tutorials
    std::string TutorialScreen() const override { return "level"; }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::Combat; }

    // --- for the GameplayLoadingService
    // False if the player isn't among the players.
    bool Init(const data::LevelDataT& level, const LevelLoadData& load, engine::SceneObject* viewRoot,
              const std::vector<sim::SimInitResultPlayerData>& players, std::vector<HeroUniqueId> lenderHeroes,
              bool considerAsFirstClear);
    void BattleStart();

  private:
    GameStateMachine _state{*this};
    std::unique_ptr<GamePlacementHelper> _placement;
    const data::LevelDataT* _levelData = nullptr;
    std::optional<GameplayLevelData> _gameplayLevelData;
};
} // namespace battle
