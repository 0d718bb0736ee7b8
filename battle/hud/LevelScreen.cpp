#include "battle/hud/LevelScreen.h"

namespace battle
{
REFLECT(LevelScreen, ScreenController)

LevelScreen::HeroCounts LevelScreen::CountDeployableHeroes() const
{
    return {};
}

HeroGameplayView* LevelScreen::GetFocusedHero() const
{
    return nullptr;
}
} // namespace battle
