#pragma once
// What the rules of a battle show of it. The dialogs only report the player's choice; the battle carries it out, and
// closes them.
//
//     co_await The<IBattleScreens>().ShowVictory({.numOfStarsToDisplay = 3, .callback = {this, …}, .levelData = level});
#include "KeltoGameDataTypes/Families.h"
#include "ZorvikCore/Delegate.h"
#include "battle/above/TutorialEvents.h"
#include "net/Records.h"
#include "services/heroes/HeroInstance.h"

namespace gamemsg
{
struct RewardT;
}

namespace battle
{
// What "ui-screen-level" is given.
struct LevelScreenData
{
    bool isAuto = false; // the battle plays itself
    // Only for matches. Avatars are addresses of pictures.
    std::string localPlayerName, localPlayerAvatar;
    std::string opponentPlayerName, opponentPlayerAvatar;
};

struct VictoryData
{
    enum class RequestState
    {
        NextLevel,
        MainMenu,
        Restart,
        Home,
        Map,
        HeroReward, // shows the hero among the rewards at this index
        TeamSelect
    };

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
    int rewardIndex = 0;      // the first reward that may be a hero to show
    bool showAnimation = true;
    bool wasAutoTeamUsed = false; // the same heroes fight when the level plays itself; Show finds out
};

struct DefeatData
{
    enum class RequestState
    {
        NextLevel,
        MainMenu,
        Restart,
        Home,
        Map,
        Custom, // the dialog itself takes the player elsewhere
        TeamSelect
    };

    bool didQuit = false;
    Delegate<void(RequestState)> callback;
    bool showRetry = true;
    bool forceRetryIfLoss = false;
    const data::LevelDataT* levelData = nullptr;
    net::Records<gamemsg::RewardT> rewards; // energy that comes back
    Delegate<void()> onShown;               // the battle counts as over
};

class IBattleScreens
{
  public:
    virtual ~IBattleScreens() = default;

    // These end when the dialog is there.
    virtual Task<> ShowVictory(VictoryData data) = 0;
    virtual Task<> ShowDefeat(DefeatData data) = 0;
    virtual Task<> ShowDebugMenu() = 0;
};
} // namespace battle
