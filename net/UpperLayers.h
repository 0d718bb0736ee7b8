#pragma once
// What the communicator asks of the layers above it. Whoever can answer shares itself:
//
//     ServicesManager::Share<net::IOverlays>(this);          // in the overlay manager
//
// The communicator bears the absence of each; without an ILogin nobody gets in.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Text.h"
#include <functional>
#include <memory>
#include <vector>

namespace gamemsg
{
struct LoginRequestT;
}

namespace net
{
// How the platform's account service answered a login.
struct PlatformLogin
{
    bool succeeded = false;
    std::string token; // the access token that every request carries
    Text screenname;
    Text countryCode, ipAddress; // where the service places the player; absent when it doesn't say
    bool hasGoogleAccount = false;
    bool hasZorvikAccount = false;

    // Of one that failed.
    std::string errorCode; // "accountConflict" and "verificationRequired" can be resolved with the player
    std::string diagnosis;
    bool emailNotLinked = false;
    bool credentialsRefused = false; // and not merely no connection
};

enum class VerificationAttemptResult : std::int32_t
{
    Success,
    Failure, // a wrong code
    Dismissed,
    Reattempt // the player wants another code
};

// The login service.
class ILogin
{
  public:
    using Answer = std::shared_ptr<const PlatformLogin>;

    virtual ~ILogin() = default;

    virtual bool TryGetToken(std::string& token) const = 0;
    virtual Answer LastLoginResponse() const = 0; // nothing before the first
    virtual Task<Answer> TryLogin() = 0;          // with the stored sign-in; nothing without a connection
    virtual void LockInPendingKeys() = 0;         // from now on the token of the last login counts
    virtual void ResignedIn(std::string token) = 0;
    virtual void SignOut() = 0;                                         // of all providers
    virtual Task<VerificationAttemptResult> VerificationRequired() = 0; // asks the player for the second factor
    virtual void ForgetSignIn() = 0;                                    // deletes the install id and all preferences
    virtual std::string GameServerUrl() const = 0;
};

// What the device, its settings and the build say of themselves.
class IDevice
{
  public:
    virtual ~IDevice() = default;

    // Fills in the build, the quality settings, the device without its addresses, and its tracking.
    virtual void Describe(gamemsg::LoginRequestT& request) = 0;
};

// The preferences that outlive the program. Each change is saved at once.
class IPreferences
{
  public:
    virtual ~IPreferences() = default;

    virtual int GetInt(const std::string& key) const = 0; // 0 where there is none
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual void Delete(const std::string& key) = 0;
};

// A message about which the player has to do something. Title and body are keys of translated texts.
struct ErrorDialog
{
    std::string title, body;
    std::vector<std::string> arguments; // of the body
    std::function<void()> reconnect;    // behind the button "btn_reconnect"; without it "btn_restart" restarts the game
};

// The overlay manager.
class IOverlays
{
  public:
    virtual ~IOverlays() = default;

    // Keeps the player from doing anything until it is hidden, also if it was still on its way.
    virtual Task<> ShowSessionResumeOverlay() = 0;
    virtual void HideSessionResumeOverlay() = 0;
    virtual void SetIgnoreSessionResume(bool ignore) = 0; // while set, the overlay only blocks and is not seen

    virtual void ShowErrorDialog(const ErrorDialog& dialog) = 0;
    virtual void HideNetworkError() = 0;
    virtual void ShowUpdateRequired(const std::string& title, const std::string& body, bool requiresClientUpdate) = 0;
    virtual Task<bool> Confirm(const std::string& title, const std::string& body) = 0;
};

// The maintenance mode service.
class IMaintenance
{
  public:
    virtual ~IMaintenance() = default;

    virtual bool IsMaintenanceActive() const = 0;
    virtual void ShowMaintenanceActive(bool didInterruptGame) = 0;
};

// The start-up of the services that keep the player's state.
class IPlayerSystems
{
  public:
    virtual ~IPlayerSystems() = default;

    virtual bool HasFinished() const = 0;
    virtual void CancelAll() = 0;    // deletes the services
    virtual Task<> StartAgain() = 0; // with the registered communicator; ends whatever comes of it
};

// The collectible service.
class ICollectibles
{
  public:
    virtual ~ICollectibles() = default;

    virtual bool IsFetchingNfts() const = 0; // false as soon as it has them, or has failed to get them
    virtual Task<> AwaitUpdateNftDetails(std::vector<Text> nftIds) = 0;
};

// The hero service.
class ITeams
{
  public:
    virtual ~ITeams() = default;

    virtual std::optional<int> GetTeamSlot(const std::string& teamId) const = 0; // nothing for an unknown team
};

// The store service.
class IStoreBadges
{
  public:
    virtual ~IStoreBadges() = default;

    virtual void UpdateNotifiedStoreBadges(const std::vector<Text>& offerIds, const Text& nextNotifyTime) = 0;
};
} // namespace net
