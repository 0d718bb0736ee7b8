#pragma once
// Signs the player in with the device's account for games. After the first time, this happens by itself at each start.
//
//     if (co_await The<login::GPGService>().TrySignIn()) ...       // otherwise the player was told why not
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"

namespace login
{
class GPGService : public Service
{
  public:
    Task<bool> TrySignIn();
    static bool IsAuthenticated();
    static std::string GetAccessToken(); // empty while nobody is signed in
    static std::string GetUserEmail();
    static bool WasPreviouslySignedIn(); // with a build for the same servers
    static void SignOut();
};
} // namespace login
