#pragma once
// The state of the battle, read-only. The GameController implements this, and changes the state.
//
//     if (The<IGame>().State() == GameState::Paused) return;
//
//     GameEvents::GameStateChanged::RegisterListener<&Sidebar::OnStateChanged>(this);
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"

namespace battle
{
class HeroGameplayView;

enum class GameState : std::int32_t
{
    Normal,
    Paused,
    SettingsShown, // paused while a dialog covers the battle
    GameOver,      // the result is shown, until a restart or until the player leaves
    PlacingHero,
    HeroRotationSelection,
    HeroSummoning,
    DialogOpen,
    ExaminingEntity,
    Restarting,
    Inactive,                    // there is no battle
    WaitingForBattleEnd,         // the server's result hasn't arrived yet
    WaitingForBattleEndTutorial, // a tutorial may delay the result
};

// Returns whether a hero is being placed.
constexpr bool IsBuilding(GameState state)
{
    return state == GameState::PlacingHero || state == GameState::HeroRotationSelection ||
           state == GameState::HeroSummoning;
}

class IGame
{
  public:
    virtual ~IGame() = default;
    virtual GameState State() const = 0;
    virtual bool GameIsRunning() const = 0;
    virtual bool InGameEndedState() const = 0;
    virtual bool GameStartedAsAuto() const = 0; // the battle plays itself
    virtual bool IsRemotePlay() const = 0;      // on a match server
    virtual bool AllowActionCams() const = 0;
    virtual HeroGameplayView* SelectedPlayerEntity() const = 0;        // the hero being placed, or null
    virtual const GameplayLevelData* GetGameplayLevelData() const = 0; // null until it is loaded
    bool IsPvp() const { return GetGameplayLevelData() && GetGameplayLevelData()->IsPvp(); }
};
} // namespace battle
