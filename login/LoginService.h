#pragma once
// Manages who is signed in: the token that every request carries, the platform's last reply about the player, and the
// flows to sign in and out.
//
//     auto& login = The<login::LoginService>();
//     if (!login.IsSignedInAny()) SigninSignupDialog::ShowSignUp();
//     if (co_await login.SignOut(true, net::LoginProviderType::GooglePlay)) ...       // the account remains
//
// The platform's replies are only recorded at first; LockInPendingKeys makes them count, and the next start signs in
// with them.
#include "ZorvikCore/Services.h"
#include "net/PlayerLaunch.h"
#include "net/PlayerLaunchRecords.h"
#include "net/above/ILogin.h"

namespace login
{
class LoginService : public Service, public net::ILogin
{
  public:
    using Providers = net::LoginProviderType;

    LoginService();

    bool IsSignedInAny() const;
    bool IsSignedIn(Providers all) const; // with all of these providers
    static bool ProviderIsSupported(Providers any);

    // With `unlink`, the provider is disconnected from this account. False if that failed, which the player is told, or
    // if nobody has logged in. With `Any`, the device forgets everything, and the game must be restarted.
    Task<bool> SignOut(bool unlink, Providers providers);

    // --- For the dialogs, which may be gone before these flows end: the flows belong to this service.

    // Logs in with other credentials, which may lead the device to another account.
    static Task<net::LoginResponse> LogIn(net::LoginRequest request);
    // Handles the reply to such a login. The player gets the account, chooses between two accounts, types a code (after
    // which `request` is sent again), or is told why the login failed.
    Task<> GoOnWith(net::LoginResponse reply, net::LoginRequest request, std::string hash = {});
    // Makes the reply's account the player's. For another account, everything that the player owns is fetched again.
    Task<> Enter(net::LoginResponse reply, std::string hash = {});
    // Call this after linking a provider to the current account. A new player has to accept the terms.
    Task<> OnSsoCompleted(net::LoginResponse reply, std::string loadingStep);
    Task<> WaitForSsoTos(); // asks for the terms; then the player goes on into the game
    // Waits until the player has followed the link in the e-mail, for 15 minutes at most; then the game goes on.
    Task<> ConfirmEmail(std::string hash);
    std::string AwaitedEmail() const; // the address whose link the player hasn't followed yet, or empty
    void AwaitEmailAgain();           // continues to wait after a restart
    Task<> SignWithPartner(bool signUp);
    // Ends when the player has read the error. `signsIn`: the login may have led the device to another account.
    Task<> HandleErrorCode(net::LoginResponse reply, std::string hash, bool signsIn = false);
    static Task<> ShowError(net::Diagnosis diagnosis = {}); // ends when the player has read it
    Task<> AttemptPasswordReset();                          // ends when the dialog has closed
    Task<> EnterWithNewPassword(net::LoginResponse changed, std::string hash);

    // Returns the hash of a password, in the platform's format. Empty without a valid salt, or without a name.
    Task<std::string> Hash(std::string username, std::string password);

    // Returns all credentials of the player on this device.
    static net::SingleSignOnInfo Credentials();
    static net::SingleSignOnInfo Credentials(const std::string& email, const std::string& hash); // contains only these
    static net::LoginRequest RequestWith(net::SingleSignOnInfo credentials);
    static Task<net::LoginResponse> Link(net::SingleSignOnInfo credentials, Providers provider);

    static std::string SanitizeEmail(std::string_view email); // call this before using an address that was typed
    static bool IsEmailOk(std::string_view email);
    static bool IsPasswordOk(std::string_view password, std::string& failureReason); // `failureReason` is translated

    // Makes the device forget the player, as if nobody had played on it.
    static void ForgetPlayer();

    // --- For the session
    bool TryGetToken(std::string& token) const override;
    Answer LastLoginResponse() const override { return _answer; }
    Task<Answer> TryLogin() override;
    void LockInPendingKeys() override;
    void ResignedIn(std::string token) override;
    void SignOut() override;
    Task<net::VerificationAttemptResult> VerificationRequired() override;
    Task<bool> ResolveAccountConflict() override;
    void ForgetSignIn() override;
    std::string GameServerUrl() const override;

  private:
    void Record(net::LoginResponse reply, const std::string& hash);
    // Switches the player to this account, and forgets everything that would lead to another one at the next start.
    void PlayAs(net::LoginResponse reply, const std::string& hash);
    net::LoginResponsePlayer* Player();

    Task<> FollowDevice(bool insists);
    Task<> TellUnlinkFailure(bool hasAnswered);
    void LeaveGameAccount() const; // for a player who doesn't go on with it; else the next start would lead there
    void ForgetAccounts();         // keeps the one to which the device itself leads
    Task<bool> WaitUntilStatusCheck(std::string hash);
    Task<std::optional<net::LoginResponse>> Adopt(net::LoginResponse reply, int chosen);

    Task<> ShowCodeForm();
    void OnCodeTyped(const std::string& code, bool reattempt);
    Task<> TryCode(std::string code);
    void OnVerificationAttempt(net::VerificationAttemptResult result);

    void OnDeepLink(const std::string& link);
    void OnRedirect(const std::string& key, const std::string& value, const std::string& state);
    Task<> DravoniSign(bool signUp, std::string code);

    std::string _token, _pendingToken;
    net::AuthZorvik _pending; // for the next LockInPendingKeys
    std::optional<net::LoginResponse> _last;
    net::GeoData _lastGeoData;
    Answer _answer; // the last reply, for the session

    std::unique_ptr<Completion<net::VerificationAttemptResult>> _verification;
    Turns _confirmations; // only the latest wait for a confirmed e-mail address goes on
    std::weak_ptr<void> _awaitsEmail;
    std::string _partnerState; // the partner's page must return it
    bool _signsUpWithPartner = false;
};
} // namespace login
