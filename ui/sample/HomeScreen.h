#pragma once
// The first screen, until there is a real one, with a dialog that its settings button opens.
#include "engine_layer/screens/ScreenController.h"

class ZorvikButton;

namespace sample
{
class HomeScreen : public ScreenController
{
    REFLECTED(HomeScreen)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OpenOptions();

    Ref<ZorvikButton> _options;
};

class OptionsDialog : public ScreenDialogController
{
    REFLECTED(OptionsDialog)
  public:
    Task<> OnBeginScreen(Any userData) override;

  private:
    Ref<ZorvikButton> _close;
};
} // namespace sample
