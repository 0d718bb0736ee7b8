#include "login/SigninSignupViewModel.h"
#include "engine/ui/Command.h"
#include "login/DravoniPlay.h"
#include "login/ForgotPasswordViewModel.h"
#include "login/GPGService.h"
#include "login/LoginService.h"
#include "net/ConnectionEvents.h"
#include "services/account/AccountService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"

using engine::Command;
using enum net::LoginProviderType;

namespace login
{
using Model = SigninSignupViewModel;

REFLECT(SigninSignupViewModel, ViewModel, Prop(IsGoogleSupported), Prop(IsAppleSupported), Prop(IsDravoniPlaySupported),
        Prop(IsSsoSupported), Prop(PasswordVisibilityToggled), Prop(TosRequired), Prop(IsHeadless), Prop(TosMissing),
        Read(IsViewingSignUp), Prop(Title), Prop(HelpRequested), Prop(MailSentText), Prop(NewCodeSent),
        Read(WaitingFor2Fa), Prop(EmailOk), Prop(PasswordOk), Prop(EmailFailureReason), Prop(PasswordFailureReason),
        Prop(MatchFailureReason), Prop(PasswordsMatch), Prop(SignInGoogleCommand), Prop(SignUpGoogleCommand),
        Prop(SignInAppleCommand), Prop(SignUpAppleCommand), Prop(SignInDravoniPlayCommand),
        Prop(SignUpDravoniPlayCommand), Prop(SignInUsernamePasswordCommand), Prop(SignUpUsernamePasswordCommand),
        Prop(SwitchToSignInCommand), Prop(SwitchToSignUpCommand), Prop(TogglePasswordVisibilityCommand),
        Prop(ForgotPasswordCommand), Prop(SendANewCodeCommand), Prop(HelpCommand), Prop(DismissHelpCommand),
        Prop(DismissCommand), Field(_signUpEmailField), Field(_signUpPasswordField), Field(_signUpPassword2Field),
        Field(_signInEmailField), Field(_signInPasswordField), Field(_passwords))

void SigninSignupViewModel::OnCreated()
{
    SetSignInGoogleCommand(Command::To<&Model::SignIn<GooglePlay>, &Model::CanSignIn>(this));
    SetSignInAppleCommand(Command::To<&Model::SignIn<Apple>, &Model::CanSignIn>(this));
    SetSignInDravoniPlayCommand(Command::To<&Model::SignIn<DravoniPlay>, &Model::CanSignIn>(this));
    SetSignInUsernamePasswordCommand(Command::To<&Model::SignIn<Zorvik>, &Model::CanSignIn>(this));
    SetSignUpGoogleCommand(Command::To<&Model::SignUp<GooglePlay>, &Model::CanSignUp>(this));
    SetSignUpAppleCommand(Command::To<&Model::SignUp<Apple>, &Model::CanSignUp>(this));
    SetSignUpDravoniPlayCommand(Command::To<&Model::SignUp<DravoniPlay>, &Model::CanSignUp>(this));
    SetSignUpUsernamePasswordCommand(Command::To<&Model::SignUp<Zorvik>, &Model::CanSignUp>(this));
    SetSwitchToSignInCommand(Command::To<&Model::SwitchToSignIn, &Model::CanSignIn>(this));
    SetSwitchToSignUpCommand(Command::To<&Model::SwitchToSignUp, &Model::CanSignIn>(this));
    SetTogglePasswordVisibilityCommand(Command::To<&Model::TogglePasswordVisibility>(this));
    SetForgotPasswordCommand(Command::To<&Model::ForgotPassword>(this));
    SetSendANewCodeCommand(Command::To<&Model::SendANewCode>(this));
    SetHelpCommand(Command::To<&Model::AskForHelp>(this));
    SetDismissHelpCommand(Command::To<&Model::DismissHelp>(this));
    SetDismissCommand(Command::To<&Model::Dismiss>(this));
    for (const auto& field :
         {_signUpEmailField, _signUpPasswordField, _signUpPassword2Field, _signInEmailField, _signInPasswordField})
        if (field) field->changed.Add<&Model::OnTyped>(this);
}

void SigninSignupViewModel::ForgetMistakes()
{
    SetPasswordsMatch(true);
    SetPasswordOk(true);
    SetEmailOk(true);
}

// Clears the messages about mistakes, which may be fixed now. Their empty lines stay: otherwise, the fields would move
// under the player's finger.
void SigninSignupViewModel::OnTyped(const std::string&)
{
    SetEmailFailureReason("");
    SetPasswordFailureReason("");
    SetMatchFailureReason("");
}

void SigninSignupViewModel::FetchData(SigninSignupDialog::InitData data)
{
    SetTosRequired(data.tosRequired);
    SetIsHeadless(data.headless);
    SetIsViewingSignUp(data.signUpMode);
    _passwords.Mask(true);
    SetIsGoogleSupported(LoginService::ProviderIsSupported(GooglePlay));
    SetIsAppleSupported(LoginService::ProviderIsSupported(Apple));
    SetIsDravoniPlaySupported(LoginService::ProviderIsSupported(DravoniPlay) && DravoniPlayService::IsAvailable());
    SetIsSsoSupported(IsGoogleSupported() || IsAppleSupported() || IsDravoniPlaySupported());
    SetTosAccepted(false);
    if (data.forcedLoginProvider != None) SignUpWith(data.forcedLoginProvider).Forget();
}

void SigninSignupViewModel::SetIsViewingSignUp(bool isViewingSignUp)
{
    SetValue(_isViewingSignUp, isViewingSignUp, "IsViewingSignUp");
    SetTitle(Translate(isViewingSignUp ? "title_login_signup" : "title_login_signin"));
    ForgetMistakes();
    if (isViewingSignUp) net::LoadingStep::Fire("createTosShown");
}

void SigninSignupViewModel::SetWaitingFor2Fa(bool isWaiting)
{
    SetValue(_waitingFor2Fa, isWaiting, "WaitingFor2Fa");
    CheckCommands();
}

void SigninSignupViewModel::SetTosAccepted(bool accepted)
{
    SetTosMissing(TosRequired() && !accepted);
    CheckCommands();
}

void SigninSignupViewModel::CheckCommands() const
{
    for (const auto& command :
         {SignInGoogleCommand(), SignUpGoogleCommand(), SignInAppleCommand(), SignUpAppleCommand(),
          SignInDravoniPlayCommand(), SignUpDravoniPlayCommand(), SignInUsernamePasswordCommand(),
          SignUpUsernamePasswordCommand(), SwitchToSignInCommand(), SwitchToSignUpCommand()})
        command->NotifyCanExecuteChanged();
}

static LoginService& Login()
{
    return The<LoginService>();
}

// Returns whether the provider is already connected, and tells the player if so. On the login screen, the player has
// connected it but refused the terms, and is asked again.
static bool IsConnected(net::LoginProviderType provider, bool signsUp)
{
    if (!Login().IsSignedIn(provider)) return false;
    if (The<ScreenDirector>().GetCurrentScreenKey() == "login")
    {
        Login().WaitForSsoTos().Forget();
        return true;
    }
    GenericDialog::Show({.title = Translate("title_login_already_connected"),
                         .body = Translate("desc_login_already_connected", provider),
                         .showsCloseButton = true,
                         .showsConfirmButton = signsUp,
                         .cancelOnDividerClick = true,
                         .prelocalized = true});
    return true;
}

static std::shared_ptr<void> ShowCircle(bool atOnce = true)
{
    return The<ScreenDirector>().ShowLoadingCircle(atOnce);
}

// --- Signing in

template <net::LoginProviderType provider>
Task<> SigninSignupViewModel::SignIn()
{
    if (IsConnected(provider, false)) return DoneTask();
    if (provider == GooglePlay) return SignInWithGoogle();
    if (provider == Zorvik) return SignInWithEmail();
    if (provider == DravoniPlay) Login().SignWithPartner(false).Forget();
    return DoneTask();
}

Task<> SigninSignupViewModel::SignInWithGoogle()
{
    net::LoadingStep::Fire("gpgSignInSelect");
    auto* service = ServicesManager::Get<GPGService>();
    if (!service || !co_await service->TrySignIn()) co_return;
    auto circle = ShowCircle(false);
    const auto request = LoginService::RequestWith(LoginService::Credentials());
    auto reply = co_await LoginService::LogIn(request);
    circle.reset();
    net::LoadingStep::Fire(reply.CanGoOn() ? "gpgSignInComplete" : "gpgSignInError");
    if (!reply.CanGoOn() && reply.loginDiagnosis.other) GPGService::SignOut(); // the player may choose another account
    Login().GoOnWith(std::move(reply), request).Forget();
}

bool SigninSignupViewModel::Check(const std::string& email, const std::string& password)
{
    std::string reason;
    SetEmailOk(LoginService::IsEmailOk(email));
    SetEmailFailureReason(Translate("label_email_error"));
    SetPasswordOk(LoginService::IsPasswordOk(password, reason));
    SetPasswordFailureReason(reason);
    return EmailOk() && PasswordOk();
}

Task<> SigninSignupViewModel::SignInWithEmail()
{
    const std::string email = LoginService::SanitizeEmail(_signInEmailField->Text());
    const std::string password = _signInPasswordField->Text();
    if (!Check(email, password)) co_return;
    auto circle = ShowCircle();
    const std::string hash = co_await Login().Hash(email, password);
    const auto request = LoginService::RequestWith(LoginService::Credentials(email, hash));
    net::LoginResponse reply{{.statusCode = 400}}; // stays so without a hash: nothing is sent
    if (!hash.empty()) reply = co_await LoginService::LogIn(request);
    circle.reset();
    if (!reply.CanGoOn()) net::LoadingStep::Fire("zorvikSignInError");
    Login().GoOnWith(std::move(reply), request, hash).Forget();
}

// --- Signing up

template <net::LoginProviderType provider>
Task<> SigninSignupViewModel::SignUp()
{
    return SignUpWith(provider);
}

Task<> SigninSignupViewModel::SignUpWith(Providers provider)
{
    if (IsConnected(provider, true)) return DoneTask();
    if (provider == GooglePlay) return SignUpWithGoogle();
    if (provider == Zorvik) return SignUpWithEmail();
    if (provider == DravoniPlay) Login().SignWithPartner(true).Forget();
    return DoneTask();
}

// Goes on even if the player closes the dialog. Otherwise, the device would be signed in without being linked to the
// player's account, and the next start would lead to another one.
Task<> SigninSignupViewModel::SignUpWithGoogle()
{
    net::LoadingStep::Fire("gpgSelect");
    auto* service = ServicesManager::Get<GPGService>();
    if (!service || !co_await GoOnAfter{service->TrySignIn()}) co_return;
    auto circle = ShowCircle(false);
    auto reply = co_await GoOnAfter{LoginService::Link(LoginService::Credentials(), GooglePlay)};
    circle.reset();
    if (reply.Succeeded())
    {
        Login().OnSsoCompleted(std::move(reply), "gpgComplete").Forget();
        co_return;
    }
    net::LoadingStep::Fire("gpgError");
    if (reply.loginDiagnosis.other || reply.loginDiagnosis.emailInUse) GPGService::SignOut();
    Login().HandleErrorCode(std::move(reply), "").Forget();
}

static Task<net::LoginResponse> LinkEmail(std::string email, std::string hash)
{
    if (hash.empty()) return DoneTask(net::LoginResponse()); // the platform gave no salt
    return LoginService::Link(LoginService::Credentials(email, hash), Zorvik);
}

Task<> SigninSignupViewModel::SignUpWithEmail()
{
    net::LoadingStep::Fire("zorvikCreatePress");
    const std::string email = LoginService::SanitizeEmail(_signUpEmailField->Text());
    const std::string password = _signUpPasswordField->Text();
    SetPasswordsMatch(password == _signUpPassword2Field->Text());
    SetMatchFailureReason(Translate("label_passwords_differ"));
    if (!Check(email, password) || !PasswordsMatch()) co_return;
    auto circle = ShowCircle();
    const std::string hash = co_await Login().Hash(email, password);
    auto reply = co_await LinkEmail(email, hash);
    circle.reset();
    if (reply.Succeeded())
    {
        The<AccountService>().AcceptLatestTermsVersion();
        SetMailSentText(Translate("desc_email_verify", email));
        WaitFor2Fa(hash).Forget();
        co_return;
    }
    net::LoadingStep::Fire("zorvikError");
    Login().HandleErrorCode(std::move(reply), hash).Forget();
}

// Waits until the player has followed the link in the e-mail. If this dialog is closed, the service goes on waiting.
Task<> SigninSignupViewModel::WaitFor2Fa(std::string hash)
{
    SetWaitingFor2Fa(true);
    co_await WhenAny(Login().ConfirmEmail(hash));
    SetWaitingFor2Fa(false);
}

Task<> SigninSignupViewModel::SendANewCode()
{
    SetNewCodeSent(false);
    SetHelpRequested(false);
    const std::string email = LoginService::SanitizeEmail(_signUpEmailField->Text());
    const auto reply = co_await LinkEmail(email, co_await Login().Hash(email, _signUpPasswordField->Text()));
    SetNewCodeSent(reply.Succeeded());
    if (!reply.Succeeded()) LoginService::ShowError(reply.loginDiagnosis).Forget();
}

// --- The rest

Task<> SigninSignupViewModel::SwitchToSignIn()
{
    SetIsViewingSignUp(false);
    return DoneTask();
}

Task<> SigninSignupViewModel::SwitchToSignUp()
{
    SetIsViewingSignUp(true);
    return DoneTask();
}

Task<> SigninSignupViewModel::TogglePasswordVisibility()
{
    SetPasswordVisibilityToggled(!PasswordVisibilityToggled());
    _passwords.Mask(PasswordVisibilityToggled());
    return DoneTask();
}

Task<> SigninSignupViewModel::ForgotPassword()
{
    Login().AttemptPasswordReset().Forget();
    return DoneTask();
}

Task<> SigninSignupViewModel::AskForHelp()
{
    SetHelpRequested(true);
    return DoneTask();
}

Task<> SigninSignupViewModel::DismissHelp()
{
    SetHelpRequested(false);
    return DoneTask();
}

Task<> SigninSignupViewModel::Dismiss()
{
    ForgotPasswordViewModel::CloseBoth();
    return DoneTask();
}
} // namespace login
