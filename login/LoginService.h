#pragma once
// Who is signed in: the token that every request carries, what the platform last said of the player, and the ways by
// which he can sign in.
//
//     auto* login = ServicesManager::Get<login::LoginService>();
//     if (!login->IsSignedInAny()) SigninSignupDialog::ShowSignUp();
//     if (co_await login->SignOut(true, net::LoginProviderType::GooglePlay)) ...       // the account stays his
#include "ZorvikCore/Services.h"
#include "net/PlayerLaunch.h"

namespace login
{
class LoginService : public Service
{
  public:
    using Providers = net::LoginProviderType;

    bool IsSignedInAny() const;
    bool IsSignedIn(Providers all) const; // with each of them
    static bool ProviderIsSupported(Providers any);

    // Unlinked, the provider no longer leads to this account. Of `Any`, the device forgets everything: then the game
    // has to start again. False if nobody has logged in.
    Task<bool> SignOut(bool unlink, Providers providers);
};
} // namespace login
