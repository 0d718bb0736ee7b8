#pragma once
// The first screen, until there is a real one, with a dialog that its settings button opens.
#include "engine_layer/screens/ScreenController.h"

class ZorvikButton;

namespace engine
{
class DropDown;
}

namespace sample
{
class HomeScreen : public ScreenController
{
    REFLECTED(HomeScreen)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OpenOptions();
    Task<> OpenHeroes();

    Ref<ZorvikButton> _options, _heroes;
};

class OptionsDialog : public ScreenDialogController
{
    REFLECTED(OptionsDialog)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    void OnLanguageChosen(int language);

    Ref<ZorvikButton> _close;
    Ref<engine::DropDown> _language; // its options are in the order of data::Language
};
} // namespace sample
