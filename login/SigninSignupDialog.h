#pragma once
// Signs the player in to an existing account, or adds a way to sign in to the current one.
//
//     SigninSignupDialog::ShowSignIn();
//     SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);     // starts with that provider at once
#include "net/PlayerLaunch.h"
#include "toolkit/screens/ScreenController.h"

namespace engine
{
class Toggle;
}

namespace login
{
class SigninSignupViewModel;

class SigninSignupDialog : public ScreenDialogController
{
    REFLECTED(SigninSignupDialog)
  public:
    struct InitData
    {
        bool signUpMode = false;
        bool tosRequired = false; // the player has to accept the terms here
        bool headless = false;    // without a title
        net::LoginProviderType forcedLoginProvider = net::LoginProviderType::None;
    };

    static void ShowSignIn(bool headless = false);
    static void ShowSignUp(net::LoginProviderType forcedProvider = net::LoginProviderType::None, bool headless = false);

    void GetTosState(bool& tos1, bool& tos2) const;

    Task<> OnBeginScreen(Any userData) override;
    void OnTosChanged(bool on); // called when the first box is ticked or cleared
    void OnOtherTosChanged(bool on);
    void OnEndInputSendTelemetry(const std::string& loadingStep);

  private:
    void TellTerms();

    Ref<SigninSignupViewModel> _viewModel;
    Ref<engine::Toggle> _tosToggle1, _tosToggle2;
};
} // namespace login
