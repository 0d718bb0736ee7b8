#include "battle/hud/BattleDialogs.h"

namespace battle
{
REFLECT(DefeatDialog, ScreenDialogController)

Task<> DefeatDialog::Show(InitData)
{
    return DoneTask();
}
} // namespace battle
