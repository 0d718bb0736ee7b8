#include "login/LoginService.h"

namespace login
{
bool LoginService::IsSignedInAny() const
{
    return false;
}

bool LoginService::IsSignedIn(Providers) const
{
    return false;
}

bool LoginService::ProviderIsSupported(Providers any)
{
    using enum net::LoginProviderType;
    return net::Contains(any, GooglePlay) || net::Contains(any, Zorvik) || net::Contains(any, DravoniPlay);
}

Task<bool> LoginService::SignOut(bool, Providers)
{
    return DoneTask(false);
}
} // namespace login
