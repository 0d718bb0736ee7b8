#pragma once
// The battle's screen, "ui-screen-level". It is there from the battle's first moment until the player has left it,
// restarts included.
//
//     co_await director->ReplaceCurrentScreenWithAddress("ui-screen-level", LevelScreen::InitData{.isAuto = true});
#include "battle/above/TutorialEvents.h"
#include "toolkit/screens/ScreenController.h"

namespace battle
{
class HeroGameplayView;

class LevelScreen : public ScreenController
{
    REFLECTED(LevelScreen)
  public:
    struct InitData
    {
        bool isAuto = false; // the battle plays itself
        // Of matches. Avatars are addresses of pictures.
        std::string localPlayerName, localPlayerAvatar;
        std::string opponentPlayerName, opponentPlayerAvatar;
    };

    struct HeroCounts
    {
        int all = 0, deployable = 0;
    };

    HeroCounts CountDeployableHeroes() const; // in the row of those who wait
    HeroGameplayView* GetFocusedHero() const;
};
} // namespace battle
