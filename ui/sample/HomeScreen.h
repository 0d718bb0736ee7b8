#pragma once
// The first screen, until there is a real one, with a dialog that its settings button opens.
#include "toolkit/screens/ScreenController.h"

class ZorvikButton;
class ZorvikText;

namespace engine
{
class DropDown;
class InputField;
class Slider;
class Toggle;
} // namespace engine

namespace sample
{
class HomeScreen : public ScreenController
{
    REFLECTED(HomeScreen)
  public:
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidHideDialogs() override;

  private:
    Task<> OpenOptions();
    Task<> OpenHeroes();

    Ref<ZorvikButton> _options, _heroes;
    Ref<ZorvikText> _playerName;
};

// What the player chooses there is remembered.
class OptionsDialog : public ScreenDialogController
{
    REFLECTED(OptionsDialog)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    void OnNameChanged(const std::string& name);
    void OnMusicChanged(float volume);
    void OnMessagesChanged(bool areWanted);
    void OnLanguageChosen(int language);

    Ref<ZorvikButton> _close;
    Ref<engine::InputField> _name;
    Ref<engine::Slider> _music;
    Ref<engine::Toggle> _messages;
    Ref<engine::DropDown> _language; // its options are in the order of data::Language
};
} // namespace sample
