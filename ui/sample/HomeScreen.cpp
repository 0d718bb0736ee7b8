#include "ui/sample/HomeScreen.h"
#include "engine/audio/Audio.h"
#include "engine/device/Preferences.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "toolkit/GameDataTexts.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

namespace sample
{
REFLECT(HomeScreen, ScreenController, Field(_options), Field(_heroes), Field(_playerName))
REFLECT(OptionsDialog, ScreenDialogController, Field(_close), Field(_name), Field(_music), Field(_messages),
        Field(_language))

static constexpr const char *nameKey = "sample_player_name", *messagesKey = "sample_messages";

static Preferences& Remembered()
{
    return Engine::Current()->Part<Preferences>();
}

static std::string PlayerName()
{
    return Remembered().Text(nameKey).value_or("Rowan");
}

Task<> HomeScreen::OnBeginScreen(Any)
{
    if (_options) _options.Get()->SetAction<&HomeScreen::OpenOptions>(this);
    if (_heroes) _heroes.Get()->SetAction<&HomeScreen::OpenHeroes>(this);
    if (_playerName) _playerName.Get()->SetText(PlayerName());
    return DoneTask();
}

void HomeScreen::ScreenDidHideDialogs()
{
    if (_playerName) _playerName.Get()->SetText(PlayerName());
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
    if (_name)
    {
        _name.Get()->SetTextSilently(PlayerName());
        _name.Get()->changed.Add<&OptionsDialog::OnNameChanged>(this);
    }
    if (_music)
    {
        _music.Get()->SetValueSilently(Engine::Current()->Part<Audio>().StoredSongVolume().value_or(1));
        _music.Get()->changed.Add<&OptionsDialog::OnMusicChanged>(this);
    }
    if (_messages)
    {
        _messages.Get()->SetOnSilently(Remembered().Integer(messagesKey).value_or(1) != 0);
        _messages.Get()->changed.Add<&OptionsDialog::OnMessagesChanged>(this);
    }
    if (const auto* texts = ServicesManager::Get<LocalizationService>(); texts && _language)
    {
        _language.Get()->SetValueSilently(static_cast<int>(texts->GetCurrentLanguage()));
        _language.Get()->changed.Add<&OptionsDialog::OnLanguageChosen>(this);
    }
    return DoneTask();
}

void OptionsDialog::OnNameChanged(const std::string& name)
{
    if (name.empty())
        Remembered().Delete(nameKey);
    else
        Remembered().Set(nameKey, name);
}

void OptionsDialog::OnMusicChanged(float volume)
{
    Engine::Current()->Part<Audio>().StoreSongVolume(volume);
}

void OptionsDialog::OnMessagesChanged(bool areWanted)
{
    Remembered().Set(messagesKey, areWanted ? 1 : 0);
}

void OptionsDialog::OnLanguageChosen(int language)
{
    const auto chosen = static_cast<data::Language>(language);
    LocalizationService::SetPlayerLanguageChoice(chosen);
    GameDataTexts::Speak(chosen).Forget();
}
} // namespace sample
