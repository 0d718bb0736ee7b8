#include "battle/spare/CombatSettingsDialog.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"

namespace battle
{
REFLECT(CombatSettingsDialog, ScreenDialogController, Method(QuitPressed), Method(ClosePressed),
        Field(_debugCurrencyButton))

Task<> CombatSettingsDialog::Show(InitData data)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-combat_settings", false, std::move(data));
}

Task<> CombatSettingsDialog::OnBeginScreen(Any userData)
{
    _data = userData.GetOr(InitData());
    _debugCurrencyButton->Host()->SetActive(false);
    return DoneTask();
}

Task<> CombatSettingsDialog::DialogDidCancel()
{
    const InitData data = _data;
    co_await GoOnAfter{ScreenDialogController::DialogDidCancel()};
    data.callback(RequestState::Cancel, data.amount);
}
} // namespace battle
