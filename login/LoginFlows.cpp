// Handles the outcomes of a login: another account, two accounts, a code to type, or a failure.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/WebRequestSender.h"
#include "login/AccountConflictDialog.h"
#include "login/DravoniPlay.h"
#include "login/ForgotPasswordViewModel.h"
#include "login/GPGService.h"
#include "login/LoginEvents.h"
#include "login/LoginService.h"
#include "login/PlayAsDialog.h"
#include "login/SigninSignupDialog.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "net/above/IPlayerSystems.h"
#include "services/above/IBattle.h"
#include "services/account/AccountService.h"
#include "services/campaigns/WorldService.h"
#include "shell/Settings.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"
#include "widgets/Navigation.h"

using net::PlayerLaunch, net::VerificationAttemptResult;
using enum net::LoginProviderType;

namespace login
{
static Task<> CloseDialogs()
{
    return The<ScreenDirector>().PopAllDialogs(true);
}

// Shows the loading circle if an answer takes long.
static std::shared_ptr<void> ShowCircle()
{
    return The<ScreenDirector>().ShowLoadingCircle();
}

// --- At the start

// Returns whether the platform refuses these credentials. After other failures, the same login may work later.
static bool IsRefused(const net::LoginResponse& reply)
{
    return !reply.errorCode.empty() && !reply.CanGoOn() && reply.HasAnswered() && !reply.loginDiagnosis.maintenance;
}

Task<net::ILogin::Answer> LoginService::TryLogin()
{
    const net::SingleSignOnInfo credentials = Credentials();
    net::LoginResponse reply = co_await PlayerLaunch::TryLogin(RequestWith(credentials));
    if (IsRefused(reply) && (!credentials.zorvik.email.empty() || !credentials.googleToken.empty()))
    {
        // The accounts were disconnected on another device, or the password has changed. Logs in without them, because
        // the device itself still leads to the player's game.
        reply = co_await PlayerLaunch::TryLogin(RequestWith({}));
        if (reply.HasAnswered() && !IsRefused(reply)) ForgetAccounts();
    }
    if (reply.statusCode == 0) co_return nullptr;
    // This login mustn't change the account while the player plays: waiting requests would be applied to the other one.
    const std::string playing = _token.empty() || !Player() ? "" : Player()->id;
    if (reply.Succeeded() && !playing.empty() && !reply.player->id.empty() && reply.player->id != playing)
        co_return std::make_shared<const net::PlatformLogin>(net::PlatformLogin{.errorCode = "accountConflict"});
    if (reply.CanGoOn())
    {
        Record(std::move(reply), {});
        co_return _answer;
    }
    co_return std::make_shared<const net::PlatformLogin>(net::PlatformLogin{
        .errorCode = reply.errorCode, .diagnosis = reply.loginDiagnosis.DisplayKey(), .isRefused = IsRefused(reply)});
}

// Asks the player which account to keep. Without an answer, it is the one that this device leads to, and the player can
// sign in with the other one later.
Task<bool> LoginService::ResolveAccountConflict()
{
    if (!_last || _last->conflicts.empty()) co_return false;
    const std::optional<int> chosen = co_await AccountConflictDialog::Ask(*_last);
    if (!chosen)
        ForgetAccounts();
    else if (auto adopted = co_await Adopt(*_last, *chosen))
        PlayAs(std::move(*adopted), {});
    co_return true;
}

// --- Another account

// Asks again if there was no answer: the platform may have led the device to the other account already, and what the
// player went on to win in the current one would be lost at the next start.
Task<net::LoginResponse> LoginService::LogIn(net::LoginRequest request)
{
    const net::LoginResponse reply = co_await PlayerLaunch::TryLogin(request);
    if (reply.HasAnswered()) co_return reply;
    net::LoginResponse next = co_await PlayerLaunch::TryLogin(request);
    // A refusal doesn't answer the first request, which may have used up the partner's code.
    if (!next.CanGoOn()) next.statusCode = reply.statusCode;
    co_return next;
}

// Makes the reply's account the player's. If its token is a new one, this is another account, whose game is fetched.
Task<> LoginService::Enter(net::LoginResponse reply, std::string hash)
{
    auto& director = The<ScreenDirector>();
    const bool isSomebodyElse = reply.player && !reply.player->token.empty() && reply.player->token != _token;
    const auto pause = isSomebodyElse ? net::ServerCommunicator::PreForceNewSession() : nullptr;
    if (isSomebodyElse)
    {
        _confirmations.Next(); // the former account's e-mail is no longer awaited
        if (auto* server = ServicesManager::Get<net::ServerCommunicator>()) server->ForgetRequests();
    }
    PlayAs(std::move(reply), hash);
    LoginEvents::HideLoginWidgetEvent::Fire();
    co_await CloseDialogs();
    if (isSomebodyElse)
    {
        const bool isPlaying = director.GetCurrentScreenKey() != "login"; // the login screen has bars of its own
        const auto circle = isPlaying ? director.ShowLoadingCircle(true) : nullptr;
        co_await net::ServerCommunicator::ForceNewSession();
        if (isPlaying) co_await GoHome();
    }
    net::AccessTokenUpdated::Fire(_token);
    LoginEvents::ProceedOutOfLoginRequestedEvent::Fire();
}

void LoginService::LeaveGameAccount() const
{
    if (!IsSignedIn(GooglePlay)) GPGService::SignOut();
}

Task<> LoginService::GoOnWith(net::LoginResponse reply, net::LoginRequest request, std::string hash)
{
    while (reply.NeedsVerification())
    {
        const auto result = co_await VerificationRequired();
        if (result == VerificationAttemptResult::Dismissed) co_return LeaveGameAccount();
        if (result == VerificationAttemptResult::Failure) continue;
        net::LoginResponse next = co_await LogIn(request);
        if (next.HasAnswered() || result == VerificationAttemptResult::Success)
        {
            reply = std::move(next);
            continue;
        }
        // No new code was sent, but the player's last one is still valid.
        LoginEvents::VerificationAttemptResponseEvent::Fire(VerificationAttemptResult::Unanswered);
        ShowError(next.loginDiagnosis).Forget();
    }
    if (reply.Succeeded())
        co_await Enter(std::move(reply), std::move(hash));
    else
        co_await HandleErrorCode(std::move(reply), std::move(hash), true);
}

// Returns whether the player needn't be asked which account to keep: it is known that they haven't won the first level.
static bool HasNothingToLose()
{
    const auto* systems = ServicesManager::Get<net::IPlayerSystems>();
    return systems && systems->HasFinished() && !WorldService::IsFirstLevelCompleted();
}

Task<> LoginService::HandleErrorCode(net::LoginResponse reply, std::string hash, bool signsIn)
{
    const std::string diagnosis = reply.loginDiagnosis.DisplayKey();
    Logger::Warning("Login ErrorCode Handling", Owner::Default,
                    {{"code", reply.errorCode},
                     {"message", reply.message},
                     {"status", HttpStatusName(reply.statusCode)},
                     {"diagnosis", diagnosis},
                     {"diagnosisMessage", reply.loginDiagnosis.message}});
    if (reply.IsConflict() && !reply.conflicts.empty())
    {
        const std::string email = reply.conflicts[0].zorvikAccount.email;
        if (reply.player->token.empty() && Player()) reply.player->token = Player()->token; // the token stays the same
        const std::optional<int> chosen = HasNothingToLose() ? 1 : co_await AccountConflictDialog::Ask(reply);
        auto adopted = chosen ? co_await Adopt(std::move(reply), *chosen) : std::nullopt;
        if (!adopted)
        {
            LeaveGameAccount();
            if (chosen) co_await FollowDevice(true);
            co_return;
        }
        if (adopted->player->zorvikAccount.email != email) hash.clear(); // a hash is only valid for its address
        co_return co_await Enter(std::move(*adopted), std::move(hash));
    }
    LeaveGameAccount();
    co_await ShowError(reply.loginDiagnosis);
    // The platform asks players who have won something before it leads their device to another account.
    if (!reply.HasAnswered()) co_await FollowDevice(signsIn && HasNothingToLose());
}

static Task<net::LoginResponse> LogInByDevice()
{
    const auto circle = ShowCircle();
    co_return co_await PlayerLaunch::TryLogin(LoginService::RequestWith({}));
}

// Finds out what the platform has done without an answer. If it has led the device to another account, the player gets
// that one: what they won in the current account would be lost at the next start. So with `insists`, they only go on
// once this is known.
Task<> LoginService::FollowDevice(bool insists)
{
    net::LoginResponse reply = co_await LogInByDevice();
    while (insists && !reply.CanGoOn() && !IsRefused(reply))
    {
        co_await ShowError();
        reply = co_await LogInByDevice();
    }
    if (!reply.player || !Player()) co_return;
    if (const std::string& id = reply.player->id; !id.empty() && id != Player()->id)
        co_return co_await GoOnWith(std::move(reply), RequestWith({}));
    if (!reply.Succeeded()) co_return;
    reply.player->token = Player()->token;
    Record(std::move(reply), {});
    LeaveGameAccount();                    // else the next start would connect it again
    net::AccessTokenUpdated::Fire(_token); // lists show which accounts are connected
}

Task<> LoginService::ShowError(net::Diagnosis diagnosis)
{
    return GenericDialog::Ask({.title = Translate("title_login_error"),
                               .body = Translate("desc_login_error", Translate(diagnosis.DisplayKey())),
                               .showsCloseButton = true,
                               .showsConfirmButton = true,
                               .prelocalized = true});
}

// --- Two accounts

// Keeps the chosen account; 0 is the current one. Returns std::nullopt if that fails, after telling the player.
Task<std::optional<net::LoginResponse>> LoginService::Adopt(net::LoginResponse reply, int chosen)
{
    auto pause = chosen == 0 ? nullptr : net::ServerCommunicator::PreForceNewSession();
    const std::string token = chosen == 0 ? reply.player->token : reply.conflicts[0].token;
    auto circle = ShowCircle();
    net::LoginResponse adopted = co_await PlayerLaunch::TryAdoptAccount(token);
    // Tries again if there was no answer: the platform may have switched the accounts already, and the player has to
    // know, because the next start would lead to the chosen one.
    if (!adopted.HasAnswered()) adopted = co_await PlayerLaunch::TryAdoptAccount(token);
    circle.reset();
    if (adopted.Succeeded())
    {
        adopted.player->token = token;
        co_return adopted;
    }
    pause.reset(); // the current game goes on
    net::LoadingStep::Fire("accountError");
    co_await GenericDialog::Ask({.title = "Your Adopt Request Failed",
                                 .body = adopted.loginDiagnosis.DisplayKey(),
                                 .showsCloseButton = true,
                                 .showsConfirmButton = true,
                                 .cancelOnDividerClick = true});
    co_return std::nullopt;
}

// --- A second factor

Task<VerificationAttemptResult> LoginService::VerificationRequired()
{
    _verification = std::make_unique<Completion<VerificationAttemptResult>>();
    const auto result = _verification->Get();
    if (!The<ScreenDirector>().IsScreenOrDialogInStack(ForgotPasswordViewModel::codeForm)) ShowCodeForm().Forget();
    return result;
}

Task<> LoginService::ShowCodeForm()
{
    const auto noCircle = The<ScreenDirector>().WithoutLoadingCircle(); // the waiting login shows one
    co_await ForgotPasswordViewModel::ShowAsVerificationCode();
    if (_verification && !_verification->IsSet()) // the player closed the form without the right code
        LoginEvents::VerificationAttemptResponseEvent::Fire(VerificationAttemptResult::Dismissed);
}

void LoginService::OnVerificationAttempt(VerificationAttemptResult result)
{
    if (_verification && result != VerificationAttemptResult::Unanswered) _verification->Set(result);
}

void LoginService::OnCodeTyped(const std::string& code, bool reattempt)
{
    if (reattempt)
        LoginEvents::VerificationAttemptResponseEvent::Fire(VerificationAttemptResult::Reattempt);
    else
        TryCode(code).Forget();
}

Task<> LoginService::TryCode(std::string code)
{
    const auto reply = co_await PlayerLaunch::TryTwoFactor(code);
    if (!reply.Succeeded())
    {
        const bool isWrong = reply.HasAnswered();
        LoginEvents::VerificationAttemptResponseEvent::Fire(isWrong ? VerificationAttemptResult::Failure
                                                                    : VerificationAttemptResult::Unanswered);
        if (!isWrong) co_await ShowError();
        co_return;
    }
    net::LoadingStep::Fire("2faComplete");
    const auto verification = std::move(_verification); // taken, so that closing the form doesn't count as giving up
    co_await The<ScreenDirector>().PopAllDialogs(false);
    LoginEvents::VerificationAttemptResponseEvent::Fire(VerificationAttemptResult::Success);
    if (verification) verification->Set(VerificationAttemptResult::Success);
}

Task<> LoginService::AttemptPasswordReset()
{
    return ForgotPasswordViewModel::Show();
}

// Signs the player in with the new password, though the platform may still ask for more. The second login links this
// device to the account: otherwise, the next start would lead to the former one.
Task<> LoginService::EnterWithNewPassword(net::LoginResponse changed, std::string hash)
{
    const auto& maker = changed.player->zorvikAccount;
    const net::SingleSignOnInfo credentials{.zorvik = {maker.email, maker.username, hash}};
    const net::LoginRequest request = RequestWith(credentials);
    net::LoginResponse reply = co_await LogIn({.sso = credentials});
    if (reply.Succeeded()) reply = co_await LogIn(request);
    const bool isDone = reply.HasAnswered() && !reply.IsConflict() && !reply.NeedsVerification();
    if (isDone)
        co_await Enter(std::move(changed), std::move(hash));
    else
        co_await GoOnWith(std::move(reply), request, std::move(hash));
}

// --- New ways to sign in to the account

Task<> LoginService::OnSsoCompleted(net::LoginResponse reply, std::string loadingStep)
{
    Record(std::move(reply), {});
    LockInPendingKeys();
    net::AccessTokenUpdated::Fire(_token);
    if (!loadingStep.empty()) net::LoadingStep::Fire(loadingStep);
    if (!WorldService::IsFirstLevelCompleted()) co_return co_await WaitForSsoTos();
    co_await CloseDialogs();
    LoginEvents::HideLoginWidgetEvent::Fire();
    LoginEvents::ProceedOutOfLoginRequestedEvent::Fire();
}

Task<> LoginService::WaitForSsoTos()
{
    bool tos1 = false, tos2 = false;
    if (auto* dialog = dynamic_cast<SigninSignupDialog*>(The<ScreenDirector>().GetCurrentDialog()))
        dialog->GetTosState(tos1, tos2);
    if (!co_await PlayAsDialog::Ask({.gpg = true, .tos1 = tos1, .tos2 = tos2})) co_return GPGService::SignOut();
    The<AccountService>().AcceptLatestTermsVersion();
    co_await CloseDialogs();
    LoginEvents::ProceedOutOfLoginRequestedEvent::Fire();
    LoginEvents::HideLoginWidgetEvent::Fire();
}

// Checks every second whether the player has followed the link in the e-mail. A failed check is ignored.
Task<bool> LoginService::WaitUntilStatusCheck(std::string hash)
{
    using enum net::AccountStatus;
    const auto turn = _confirmations.Next(); // ends an earlier wait, for another address or account
    const auto waiting = std::make_shared<char>();
    _awaitsEmail = waiting;
    for (const double end = Clock::Seconds() + 15 * 60; Clock::Seconds() < end;)
    {
        co_await Delay(1);
        net::LoginResponse reply = co_await PlayerLaunch::TryStatusCheck();
        const auto status = reply.player ? reply.player->zorvikAccount.status : None;
        if (status == Banned || !turn.IsLatest()) co_return false;
        if (status == NeedsConfirmation && Player() && AwaitedEmail() != reply.player->zorvikAccount.email)
        {
            Player()->zorvikAccount = reply.player->zorvikAccount;
            net::AccessTokenUpdated::Fire(_token); // lists of accounts show the new address
        }
        if (status != Confirmed || !reply.Succeeded()) continue;
        Record(std::move(reply), hash);
        LockInPendingKeys();
        net::AccessTokenUpdated::Fire(_token);
        net::LoadingStep::Fire("zorvikEmailConfirm");
        co_return true;
    }
    co_return false;
}

std::string LoginService::AwaitedEmail() const
{
    const auto* account = _last && _last->player ? &_last->player->zorvikAccount : nullptr;
    return account && account->status == net::AccountStatus::NeedsConfirmation ? account->email : "";
}

void LoginService::AwaitEmailAgain()
{
    if (_awaitsEmail.expired() && !AwaitedEmail().empty()) ConfirmEmail({}).Forget();
}

Task<> LoginService::ConfirmEmail(std::string hash)
{
    if (!co_await WaitUntilStatusCheck(std::move(hash))) co_return;
    // Waits for the end of a battle, because closing the dialogs would close the battle's, too.
    co_await IBattle::AwaitEnd();
    co_await GenericDialog::Ask(
        {.title = "title_email_verify_success", .body = "desc_email_verify_success", .showsConfirmButton = true});
    // Only while the dialog for signing up is still open: otherwise, the player may be typing in another one.
    if (The<ScreenDirector>().FindDialog("ui-screen-signin_signup")) co_await CloseDialogs();
    LoginEvents::HideLoginWidgetEvent::Fire();
    LoginEvents::ProceedOutOfLoginRequestedEvent::Fire();
}

// --- The partner

Task<> LoginService::SignWithPartner(bool signUp)
{
    constexpr std::int64_t gameId = 143;
    auto* partner = ServicesManager::Get<DravoniPlayService>();
    if (!partner) co_return;
    _partnerState = UniqueId::NewRandom();
    _signsUpWithPartner = signUp;
    DravoniPlayService::Initialize(gameId, Settings::Current().PartnerKey);
    const LoginResult result = co_await partner->Login(DravoniPlayService::redirectUrl, _partnerState);
    const std::string what = result.Error.empty() ? (co_await DravoniPlayService::Me()).Describe() : result.Describe();
    Logger::Verbose("Partner sign-in: " + what, Owner::Default);
}

void LoginService::OnDeepLink(const std::string& link)
{
    Logger::Info("On Deep Link", Owner::Default, {{"link", link.substr(0, link.find('=')) + "=***"}},
                 ReportingMethod::LocalOnly);
    if (const auto redirect = DravoniPlayService::TryGetRedirectKeyValue(link))
        LoginEvents::DeepLinkEvent::Fire(redirect->key, redirect->value, redirect->state);
}

// Handles the partner's answer. Any page can open the game's link, so only the expected answer counts, and only once.
void LoginService::OnRedirect(const std::string& key, const std::string& value, const std::string& state)
{
    if (_partnerState.empty() || state != _partnerState) return;
    _partnerState.clear();
    if (key == "code") DravoniSign(_signsUpWithPartner, value).Forget();
}

Task<> LoginService::DravoniSign(bool signUp, std::string code)
{
    net::SingleSignOnInfo credentials = Credentials();
    credentials.dravoniCode = std::move(code);
    auto circle = ShowCircle();
    if (!signUp)
    {
        const net::LoginRequest request = RequestWith(std::move(credentials));
        net::LoginResponse reply = co_await LogIn(request);
        circle.reset();
        co_await IBattle::AwaitEnd();
        co_return co_await GoOnWith(std::move(reply), request);
    }
    net::LoginResponse reply = co_await Link(std::move(credentials), DravoniPlay);
    circle.reset();
    co_await IBattle::AwaitEnd();
    if (reply.Succeeded())
        co_await OnSsoCompleted(std::move(reply), "");
    else if (!reply.loginDiagnosis.emailInUse)
        co_await HandleErrorCode(std::move(reply), "");
}
} // namespace login
