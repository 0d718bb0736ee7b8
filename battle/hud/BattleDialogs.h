#pragma once
// How the player sees the end of a battle, and where he goes from there. The dialogs only report his choice; the battle
// carries it out, and closes them.
//
//     co_await VictoryDialog::Show({.numOfStarsToDisplay = 3, .callback = {this, …}, .levelData = level, …});
#include "KeltoGameDataTypes/Families.h"
#include "battle/above/TutorialEvents.h"
#include "battle/hud/LevelScreen.h"
#include "net/PlayerStateEvents.h"
#include "services/heroes/HeroInstance.h"

namespace gamemsg
{
struct RewardT;
}

namespace battle
{
class VictoryDialog : public ScreenDialogController // "ui-screen-victory"
{
    REFLECTED(VictoryDialog)
  public:
    enum class RequestState
    {
        NextLevel,
        MainMenu,
        Restart,
        Home,
        Map,
        HeroReward, // a hero is among the rewards: he is to be shown, at this index
        TeamSelect
    };

    struct InitData
    {
        int numOfStarsToDisplay = 0;
        bool showNextLevel = false;
        Delegate<void(RequestState, int /*index of the reward, or 0*/)> callback;
        TutorialEvents::RestrictVictoryButtons restrictVictoryButtons;
        const data::LevelDataT* levelData = nullptr;
        net::Records<gamemsg::RewardT> rewards;
        bool autoUnlocked = false; // this victory lets the level play itself from now on
        bool wasAuto = false;
        int duration = 0;         // seconds
        HeroRecords team;         // who fought
        Delegate<void()> onShown; // the battle counts as over
        int rewardIndex = 0;      // heroes are looked for from there
        bool showAnimation = true;
    };

    static Task<> Show(InitData data); // ends when the dialog is there
};

class DefeatDialog : public ScreenDialogController // "ui-screen-defeat", or "ui-screen-retry" after he quit
{
    REFLECTED(DefeatDialog)
  public:
    enum class RequestState
    {
        NextLevel,
        MainMenu,
        Restart,
        Home,
        Map,
        Custom, // he goes elsewhere by himself
        TeamSelect
    };

    struct InitData
    {
        bool didQuit = false;
        Delegate<void(RequestState)> callback;
        bool showRetry = true;
        bool forceRetryIfLoss = false;
        const data::LevelDataT* levelData = nullptr;
        net::Records<gamemsg::RewardT> rewards; // energy that comes back
        Delegate<void()> onShown;
    };

    static Task<> Show(InitData data);
};

// For developers: wins the battle, or gives points for it. Closing it goes on with the battle.
class GameplayDebugMenu : public ScreenDialogController // "ui-screen-gameplay_debug"
{
    REFLECTED(GameplayDebugMenu)
  public:
    static Task<> Show();
    static bool HpOffsetOn();
};
} // namespace battle
