#pragma once
// Signs the player in to an account that he has, or attaches one to that which he plays with.
//
//     SigninSignupDialog::ShowSignIn();
//     SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);     // begins with that one at once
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
        bool tosRequired = false; // he has to accept the terms here
        net::LoginProviderType forcedLoginProvider = net::LoginProviderType::None;
    };

    static void ShowSignIn();
    static void ShowSignUp(net::LoginProviderType forcedProvider = net::LoginProviderType::None);

    void GetTosState(bool& tos1, bool& tos2) const;

    Task<> OnBeginScreen(Any userData) override;
    void OnTosChanged(bool on); // of the first box
    void OnOtherTosChanged(bool on);

  private:
    void Close();
    void TellTerms();

    Ref<ZorvikButton> _closeButton;
    Ref<SigninSignupViewModel> _viewModel;
    Ref<engine::Toggle> _tosToggle1, _tosToggle2;
};
} // namespace login
