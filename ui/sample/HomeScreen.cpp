#include "ui/sample/HomeScreen.h"
#include "engine_layer/screens/ScreenDirector.h"
#include "engine_layer/ui/ZorvikButton.h"

namespace sample
{
REFLECT(HomeScreen, ScreenController, Field(_options))
REFLECT(OptionsDialog, ScreenDialogController, Field(_close))

Task<> HomeScreen::OnBeginScreen(Any)
{
    if (_options) _options.Get()->SetAction<&HomeScreen::OpenOptions>(this);
    return DoneTask();
}

Task<> HomeScreen::OpenOptions()
{
    return ServicesManager::Get<ScreenDirector>()->PushDialogWithAddress("ui-screen-options");
}

Task<> OptionsDialog::OnBeginScreen(Any)
{
    if (_close) _close.Get()->SetAction<&OptionsDialog::DialogDidCancel>(this);
    return DoneTask();
}
} // namespace sample
