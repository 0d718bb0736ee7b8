#pragma once
// Decides what the player can do in the battle at this moment, and carries it out: pause, place heroes, look at units,
// win, lose or leave.
//
//     auto& game = The<GameController>();
//     if (game.State() == GameState::Normal) game.EnterPlacementMode(hero, touchId);
//
//     GameEvents::GameStateChanged::RegisterListener<&Sidebar::OnStateChanged>(this);
//
// It exists as long as a battle is loaded.
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/BattleLog.h"
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Services.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/GameState.h"
#include "battle/game/GamePlacementHelper.h"
#include "services/above/ITutorialLoader.h"

namespace data
{
struct LevelDataT;
}

namespace engine
{
class SceneObject;
}

namespace sim
{
struct SimInitResultPlayerData;
} // namespace sim

namespace battle
{
class BattleDeeds;
class BattleEnd;
struct ActiveMatchInfo;
class GameController;

// Fired when the player can't afford to restart the battle.
struct NotEnoughCurrencyEvent : Event<NotEnoughCurrencyEvent>
{
};

// The battle being fought.
struct BattleRun
{
    const data::LevelDataT* level = nullptr;
    std::string battleId, playerId;
    sim::GameMode mode{};
    bool isRemotePlay = false; // on a match server
    std::shared_ptr<const ActiveMatchInfo> match;
    std::vector<sim::HeroSnapshot> heroes; // those that fight for the player
    std::vector<HeroUniqueId> lenderHeroes;
    bool isRecorded = false; // the heroes are as they were in a recorded battle
    bool autoLogExistedAtStart = false;
};

class GameStateMachine
{
  public:
    explicit GameStateMachine(const GameController& controller) : _controller(controller) {}

    GameState GetState() const { return _state; }
    void SetState(GameState state);                            // notifies listeners, and moves the camera
    void SetStateInternal(GameState state) { _state = state; } // notifies nobody

    bool InGameplayState() const;
    sim::TickModePreferences GetPreferredTickMode() const;

  private:
    void MoveCamera(GameState state) const;

    const GameController& _controller;
    GameState _state = GameState::Inactive;
};

class GameController : public Service, public IGame, public ITutorialLoader
{
  public:
    GameController();
    ~GameController() override;
    void OnDestroy() override;

    // --- the current state
    GameState State() const override { return _state.GetState(); }
    bool IsActive() const { return State() != GameState::Inactive; }
    bool InGameplayState() const { return _state.InGameplayState(); }
    bool GameIsRunning() const override;
    bool InGameEndedState() const override;
    sim::TickModePreferences GetPreferredTickMode() const { return _state.GetPreferredTickMode(); }
    bool IsRemotePlay() const override { return _run.isRemotePlay; }
    bool AllowActionCams() const override;
    bool BoostsAvailableForGameMode() const;
    bool GameStartedAsAuto() const override;
    void SetAuto(bool isAuto);

    const data::LevelDataT* GetLevelData() const { return _run.level; } // null until it is loaded
    const GameplayLevelData* GetGameplayLevelData() const override
    {
        return _gameplayLevelData ? &*_gameplayLevelData : nullptr;
    }
    LevelMapView* GetLevelMapView() const;

    // --- pausing. A match goes on meanwhile.
    bool TryPause(bool isSettingsScreen); // false while the battle's result is pending
    void Unpause();
    void ShowQuit(std::string context = "CombatOptions"); // `context` names the caller
    void ShowDebug();

    // --- looking at units
    void ExamineEntity();
    void StopEntitySelection();

    // --- placing heroes
    GamePlacementHelper* GetPlacementHelper() const { return _placement.get(); }
    HeroGameplayView* SelectedPlayerEntity() const override;
    void EnterPlacementMode(HeroGameplayView& hero, int touchId = GamePlacementHelper::NO_TOUCH);
    void OnHeroRotationSelected(data::Facing facing, bool stillSummoning);
    void CancelHeroPlacement();
    Task<> OnHeroSummoned(bool success);

    // --- the end, and what comes next
    void EndGame(bool win, sim::BattleEndReason reason);
    const sim::BattleLog* GetEndLog() const; // null before the end
    Task<> RequestRestartLevel();
    bool DoesNextLevelExist() const;
    void GoToTeamSelect();

    // --- tutorials
    Task<> CheckLoadTutorial(TutorialChoice choice = TutorialChoice::Primary);
    std::string TutorialScreen() const override { return "ui-screen-level"; }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::Combat; }
    bool SkipTutorialCheck() const override;

    // --- for the GameplayLoadingService
    // Returns false if the level or its map is missing.
    bool Init(BattleRun run, engine::SceneObject* viewRoot, const sim::SimInitResultPlayerData& localPlayer,
              const sim::SimInitResultPlayerData* otherPlayer, bool considerAsFirstClear);
    void BattleStart();
    const BattleRun& GetRun() const { return _run; }
    void SetLevelVisible(bool isVisible); // hides the battle while something else is shown

  private:
    void ConnectEvents();
    void OnCombatQuitRequested(const std::string& context);
    void OnCombatDebugWinRequested(const std::string& context);
    void OnScreenWillPresentDialog(const std::string& screen, const std::string& dialog);
    void OnScreenDidHideDialogs(const std::string& screen);
    void OnHeroDeployed(HeroGameplayView& hero) { SendActivity(hero, "deployed"); }
    void OnHeroDeath(HeroGameplayView& hero) { SendActivity(hero, "died"); }
    void SendActivity(const HeroGameplayView& hero, const std::string& activity) const;
    Task<> AskWhetherToQuit(std::string context);

    bool CheckCanReplayLevel() const;
    Task<std::vector<HeroUniqueId>> ChooseHeroesAgain() const;
    void BeginAnew(const std::string& battleId, char& step);

    GameStateMachine _state{*this};
    BattleRun _run;
    std::optional<GameplayLevelData> _gameplayLevelData;
    std::unique_ptr<GamePlacementHelper> _placement;
    Owned<BattleEnd> _end;
    Owned<BattleDeeds> _deeds;
    Ref<engine::SceneObject> _levelRoot; // the root of the battle's scene
    bool _pausedByChat = false;
};
} // namespace battle
