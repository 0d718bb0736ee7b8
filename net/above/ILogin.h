#pragma once
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Text.h"
#include <memory>

namespace net
{
// How the platform's account service answered a login.
struct PlatformLogin
{
    bool succeeded = false;
    std::string token; // the access token that every request carries
    Text screenname;
    Text countryCode, ipAddress; // the player's location according to the service; absent if unknown
    bool hasGoogleAccount = false;
    bool hasZorvikAccount = false;

    // Only after a failed login.
    std::string errorCode; // "accountConflict" and "verificationRequired" can be resolved with the player
    std::string diagnosis;
    bool isRefused = false; // the platform refuses the device too; not just a missing connection
};

enum class VerificationAttemptResult : std::int32_t
{
    Success,
    Failure, // a wrong code
    Dismissed,
    Reattempt, // the player wants another code
    Unanswered // the same code may work another time
};

// What this layer needs from the login service.
class ILogin
{
  public:
    using Answer = std::shared_ptr<const PlatformLogin>;

    virtual ~ILogin() = default;

    virtual bool TryGetToken(std::string& token) const = 0;
    virtual Answer LastLoginResponse() const = 0; // null before the first login
    // Logs in with the stored sign-in or, if that is refused, with the device; null without a connection.
    virtual Task<Answer> TryLogin() = 0;
    virtual void LockInPendingKeys() = 0; // from now on, the token of the last login is used
    virtual void ResignedIn(std::string token) = 0;
    virtual void SignOut() = 0;                                             // of all providers
    virtual Task<VerificationAttemptResult> VerificationRequired() = 0;     // asks the player for the second factor
    virtual Task<bool> ResolveAccountConflict() { return DoneTask(false); } // the player chooses; false if they can't
    virtual void ForgetSignIn() = 0;                                        // and restarts the game
    virtual std::string GameServerUrl() const = 0;
};
} // namespace net
