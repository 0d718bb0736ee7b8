#include "login/SigninSignupDialog.h"

namespace login
{
REFLECT(SigninSignupDialog, ScreenDialogController)

void SigninSignupDialog::ShowSignIn() {}

void SigninSignupDialog::ShowSignUp(net::LoginProviderType) {}
} // namespace login
