#include "battle/hud/BattleDialogs.h"

namespace battle
{
REFLECT(GameplayDebugMenu, ScreenDialogController)

static bool hpOffsetOn = true;

Task<> GameplayDebugMenu::Show()
{
    return DoneTask();
}

bool GameplayDebugMenu::HpOffsetOn()
{
    return hpOffsetOn;
}
} // namespace battle
