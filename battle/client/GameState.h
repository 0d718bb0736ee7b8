#pragma once
// How the battle stands, for all who only ask; the GameController answers, who changes it.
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

// Whether a hero is being placed.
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
    virtual bool IsRemotePlay() const = 0;      // on the server of a match
    virtual bool AllowActionCams() const = 0;
    virtual HeroGameplayView* SelectedPlayerEntity() const = 0;        // who is being placed, or nothing
    virtual const GameplayLevelData* GetGameplayLevelData() const = 0; // nothing before it is loaded
    bool IsPvp() const { return GetGameplayLevelData() && GetGameplayLevelData()->IsPvp(); }
};
} // namespace battle
