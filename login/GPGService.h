#pragma once
// Signing in with the device's account for games. A player who has done so once is signed in again at the next start.
//
//     if (co_await The<login::GPGService>().TrySignIn()) ...       // otherwise he was told why not
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"

namespace login
{
class GPGService : public Service
{
  public:
    Task<bool> TrySignIn();
    static bool IsAuthenticated();
    static std::string GetAccessToken(); // empty as long as nobody is signed in
    static std::string GetUserEmail();
    static bool WasPreviouslySignedIn(); // with a build for the same servers
    static void SignOut();
};
} // namespace login
