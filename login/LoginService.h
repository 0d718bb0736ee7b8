#pragma once
// Who is signed in: the token that every request carries, what the platform last said of the player, and the ways by
// which he can sign in.
//
//     auto& login = The<login::LoginService>();
//     if (!login.IsSignedInAny()) SigninSignupDialog::ShowSignUp();
//     if (co_await login.SignOut(true, net::LoginProviderType::GooglePlay)) ...       // the account stays his
//
// What the platform says is recorded first; with LockInPendingKeys it counts, and the next start signs in with it.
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
    bool IsSignedIn(Providers all) const; // with each of them
    static bool ProviderIsSupported(Providers any);

    // With `unlink`, the provider no longer leads to this account. False if the platform hasn't done that, which the
    // player is told, or if nobody has logged in. With `Any`, the device forgets everything: then the game has to start
    // again.
    Task<bool> SignOut(bool unlink, Providers providers);

    // --- For the dialogs, which may be gone before these flows end: the flows belong to this service.

    // What becomes of a login: the player is who it says, or chooses between two accounts, or types a code, after which
    // `request` is sent once more; or he is told why not.
    Task<> GoOnWith(net::LoginResponse reply, net::LoginRequest request, std::string hash = {});
    // The player is who the reply says. With another account, everything that he owns is fetched anew.
    Task<> Enter(net::LoginResponse reply, std::string hash = {});
    // After the present account has got a new name. A new player has to accept the terms.
    Task<> OnSsoCompleted(net::LoginResponse reply, std::string loadingStep);
    // Waits until the player has followed the link in the e-mail, a quarter of an hour at most; then the game goes on.
    Task<> ConfirmEmail(std::string hash);
    std::string AwaitedEmail() const; // whose link the player hasn't followed yet; often none
    void AwaitEmailAgain();           // after a restart
    Task<> SignWithPartner(bool signUp);
    Task<> HandleErrorCode(net::LoginResponse reply, std::string hash); // ends when the player has read the error
    static Task<> ShowError(net::Diagnosis diagnosis = {});             // likewise
    Task<> AttemptPasswordReset();                                      // ends when the dialog has gone
    Task<> EnterWithNewPassword(net::LoginResponse changed, std::string hash);

    // The hash of a password, as the platform wants it. Empty without a proper salt, or a name.
    Task<std::string> Hash(std::string username, std::string password);

    // All by which the player can show on this device who he is.
    static net::SingleSignOnInfo Credentials();
    static net::SingleSignOnInfo Credentials(const std::string& email, const std::string& hash); // only these
    static net::LoginRequest RequestWith(net::SingleSignOnInfo credentials);
    static Task<net::LoginResponse> Link(net::SingleSignOnInfo credentials, Providers provider);

    static std::string SanitizeEmail(std::string_view email); // before anything else is done with it
    static bool IsEmailOk(std::string_view email);
    static bool IsPasswordOk(std::string_view password, std::string& failureReason); // translated

    // From then on, nobody has played on this device.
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
    // From now on, the player has this account. Whatever would lead to another one at the next start is forgotten.
    void PlayAs(net::LoginResponse reply, const std::string& hash);
    net::LoginResponsePlayer* Player();

    void LeaveGameAccount() const; // when the player doesn't go on with it: the next start would lead there
    void ForgetAccounts();         // but not the device's own
    Task<bool> WaitUntilStatusCheck(std::string hash);
    Task<std::optional<net::LoginResponse>> Adopt(net::LoginResponse reply, int chosen);

    Task<> ShowCodeForm();
    void OnCodeTyped(const std::string& code, bool reattempt);
    Task<> TryCode(std::string code);
    void OnVerificationAttempt(net::VerificationAttemptResult result);

    Task<> WaitForSsoTos();
    void OnDeepLink(const std::string& link);
    void OnRedirect(const std::string& key, const std::string& value, const std::string& state);
    Task<> DravoniSign(bool signUp, std::string code);

    std::string _token, _pendingToken;
    net::AuthZorvik _pending; // of the next LockInPendingKeys
    std::optional<net::LoginResponse> _last;
    net::GeoData _lastGeoData;
    Answer _answer; // the last reply, for the session

    std::unique_ptr<Completion<net::VerificationAttemptResult>> _verification;
    Turns _confirmations; // of e-mails
    std::weak_ptr<void> _awaitsEmail;
    std::string _partnerState; // that the partner's page has to send back
    bool _signsUpWithPartner = false;
};
} // namespace login
