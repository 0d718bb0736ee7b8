#include "ui/sample/HomeScreen.h"
#include "engine_layer/GameDataTexts.h"
#include "engine_layer/screens/ScreenDirector.h"
#include "engine_layer/ui/ZorvikButton.h"
#include "platform/ui/DropDown.h"

namespace sample
{
REFLECT(HomeScreen, ScreenController, Field(_options), Field(_heroes))
REFLECT(OptionsDialog, ScreenDialogController, Field(_close), Field(_language))

Task<> HomeScreen::OnBeginScreen(Any)
{
    if (_options) _options.Get()->SetAction<&HomeScreen::OpenOptions>(this);
    if (_heroes) _heroes.Get()->SetAction<&HomeScreen::OpenHeroes>(this);
    return DoneTask();
}

Task<> HomeScreen::OpenOptions()
{
    return ServicesManager::Get<ScreenDirector>()->PushDialogWithAddress("ui-screen-options");
}

Task<> HomeScreen::OpenHeroes()
{
    return ServicesManager::Get<ScreenDirector>()->PushScreenWithAddress("ui-screen-heroes");
}

Task<> OptionsDialog::OnBeginScreen(Any)
{
    if (_close) _close.Get()->SetAction<&OptionsDialog::DialogDidCancel>(this);
    if (const auto* texts = ServicesManager::Get<LocalizationService>(); texts && _language)
    {
        _language.Get()->SetValueSilently(static_cast<int>(texts->GetCurrentLanguage()));
        _language.Get()->changed.Add<&OptionsDialog::OnLanguageChosen>(this);
    }
    return DoneTask();
}

void OptionsDialog::OnLanguageChosen(int language)
{
    const auto chosen = static_cast<data::Language>(language);
    LocalizationService::SetPlayerLanguageChoice(chosen);
    GameDataTexts::Speak(chosen).Forget();
}
} // namespace sample
