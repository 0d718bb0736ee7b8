#include "battle/hud/BattleDialogs.h"

namespace battle
{
REFLECT(VictoryDialog, ScreenDialogController)

Task<> VictoryDialog::Show(InitData)
{
    return DoneTask();
}
} // namespace battle
