#pragma once
// Shows the dialogs of a battle. The result's dialogs report the player's choice; the battle acts on it, and closes
// them.
//
//     co_await The<IBattleScreens>().ShowVictory({.numOfStarsToDisplay = 3, .callback = …, .levelData = level});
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
// The parameters of the battle's screen, "ui-screen-level".
struct LevelScreenData
{
    bool isAuto = false; // the battle plays itself
    // Only set in matches. Avatars are the addresses of pictures.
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
        HeroReward, // shows a hero that was won; the callback gets its index among the rewards
        TeamSelect
    };

    int numOfStarsToDisplay = 0;
    bool showNextLevel = false;
    Delegate<void(RequestState, int /*index of the reward, or 0*/)> callback;
    TutorialEvents::RestrictVictoryButtons restrictVictoryButtons;
    const data::LevelDataT* levelData = nullptr;
    net::Records<gamemsg::RewardT> rewards;
    bool autoUnlocked = false; // this victory unlocked automatic play for the level
    bool wasAuto = false;
    int duration = 0;         // seconds
    HeroRecords team;         // the player's own heroes that fought
    Delegate<void()> onShown; // called when the dialog is shown; the battle then counts as over
    int rewardIndex = 0;      // where the search for a hero among the rewards begins
    bool showAnimation = true;
    bool wasAutoTeamUsed = false; // this team is the one recorded for automatic play; set by Show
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
    net::Records<gamemsg::RewardT> rewards; // refunded energy
    Delegate<void()> onShown;               // called when the dialog is shown; the battle then counts as over
};

class IBattleScreens
{
  public:
    virtual ~IBattleScreens() = default;

    // These tasks end once the dialog is shown.
    virtual Task<> ShowVictory(VictoryData data) = 0;
    virtual Task<> ShowDefeat(DefeatData data) = 0;
    virtual Task<> ShowDebugMenu() = 0;
};
} // namespace battle
