#pragma once
// Signs the player in to an account that he has, or attaches one to that which he plays with.
//
//     SigninSignupDialog::ShowSignIn();
//     SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);     // begins with that one at once
#include "net/PlayerLaunch.h"
#include "toolkit/screens/ScreenController.h"

namespace login
{
class SigninSignupDialog : public ScreenDialogController
{
    REFLECTED(SigninSignupDialog)
  public:
    static void ShowSignIn();
    static void ShowSignUp(net::LoginProviderType forcedProvider = net::LoginProviderType::None);
};
} // namespace login
