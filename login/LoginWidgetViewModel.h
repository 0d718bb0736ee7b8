#pragma once
// The panel with all ways to play: as a guest, signed in, signed up; and to sign out again. Its template is
// "widget-login"; the login screen and the settings have it.
//
//     { "template": "widget-login", "name": "Login" }
//
//     co_await _login->FetchData(false);          // what it shows; it follows the player's account by itself
#include "toolkit/ui/ViewModel.h"

namespace login
{
class LoginWidgetViewModel : public ViewModel
{
    REFLECTED(LoginWidgetViewModel)
  public:
    PROPERTY(bool, IsGoogleSupported)
    PROPERTY(bool, IsAppleSupported)
    PROPERTY(bool, IsDravoniPlaySupported)
    PROPERTY(bool, IsSsoSupported)
    PROPERTY(bool, SignedIn)
    PROPERTY(bool, SignedInApple)
    PROPERTY(bool, SignedInDravoni)
    PROPERTY(bool, SignedInGoogle)
    PROPERTY(bool, SignedInZorvik)
    PROPERTY(std::string, AccountAvatar)
    PROPERTY(std::string, AccountName)
    PROPERTY(std::string, AccountLevel)

    Task<> FetchData(bool forceShow); // forced, it is there again after it was hidden
    void Hide();
};
} // namespace login
