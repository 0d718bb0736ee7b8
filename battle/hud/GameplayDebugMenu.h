#pragma once
// "ui-screen-gameplay_debug", for developers: wins the battle, or gives points for it. Closing it resumes the battle.
#include "toolkit/screens/ScreenController.h"

class ThemedZorvikTextButton;

namespace battle
{
class GameplayDebugMenu : public ScreenDialogController
{
    REFLECTED(GameplayDebugMenu)
  public:
    static Task<> Show();
    static bool HpOffsetOn();

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;

  private:
    Task<> DebugWin();
    Task<> GiveCurrency();
    void ToggleHpOffsetMode();
    void ShowHpOffset();

    Ref<ThemedZorvikTextButton> _debugWinButton, _toggleHpOffsetMode;
};
} // namespace battle
