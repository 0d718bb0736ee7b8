#pragma once
// "ui-screen-combat_settings", a dialog in which the player leaves the battle, or goes on.
#include "toolkit/screens/ScreenController.h"

namespace battle
{
class CombatSettingsDialog : public ScreenDialogController
{
    REFLECTED(CombatSettingsDialog)
  public:
    enum class RequestState
    {
        MainMenu,
        Close,
        Cancel, // the dialog has closed itself; after the other requests the caller closes it
        DebugCurrency
    };

    struct InitData
    {
        Delegate<void(RequestState, int /*amount*/)> callback;
        int amount = 0; // passed to the callback
    };

    static Task<> Show(InitData data);

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;

  private:
    void QuitPressed() { _data.callback(RequestState::MainMenu, _data.amount); }
    void ClosePressed() { _data.callback(RequestState::Close, _data.amount); }

    Ref<ZorvikButton> _debugCurrencyButton;
    InitData _data;
};
} // namespace battle
