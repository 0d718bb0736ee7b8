#include "login/ForgotPasswordViewModel.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Utf8.h"
#include "engine/ui/Command.h"
#include "login/LoginEvents.h"
#include "login/LoginService.h"
#include "net/ConnectionEvents.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "widgets/GenericDialog.h"
#include "widgets/ShowDialog.h"

using engine::Command, net::PlayerLaunch, net::VerificationAttemptResult;

namespace login
{
using Recovery = ForgotPasswordViewModel;

REFLECT(ForgotPasswordViewModel, ViewModel, Prop(VerificationCodeOnly), Prop(TitleText), Prop(LoadingSpinnerActive),
        Prop(EmailOk), Prop(TwoFactorOk), Prop(PasswordOk), Prop(PasswordFailureReason), Prop(PasswordsMatch),
        Prop(NewCodeSent), Prop(HelpRequested), Prop(PasswordVisibilityToggled), Prop(VerificationEmailCommand),
        Prop(VerificationCodeCommand), Prop(NewPasswordCommand), Prop(SignInCommand),
        Prop(TogglePasswordVisibilityCommand), Prop(HelpCommand), Prop(DismissHelpCommand), Prop(SendANewCodeCommand),
        Prop(DismissCommand), Field(_groupVerificationEmail), Field(_groupVerificationCode), Field(_groupNewPassword),
        Field(_groupSignIn), Field(_inputVerificationEmail), Field(_inputVerificationCodeSingle),
        Field(_inputNewPassword1), Field(_inputNewPassword2), Field(_inputSignInEmail), Field(_inputSignInPassword),
        Field(_passwords), Method(OnVerificationCodeInputChanged), Method(OnVerificationCodeInputSelected),
        Method(OnEndInputSendTelemetry))

static constexpr const char* recoveryDialog = "ui-screen-forgot_password";
static constexpr int codeLength = 6;

Task<> ForgotPasswordViewModel::Show()
{
    net::LoadingStep::Fire("forgotPwShown");
    return ShowDialogUntilGone(recoveryDialog);
}

Task<> ForgotPasswordViewModel::ShowAsVerificationCode()
{
    net::LoadingStep::Fire("2faShown");
    return ShowDialogUntilGone(codeForm);
}

void ForgotPasswordViewModel::OnCreated()
{
    SetVerificationEmailCommand(Command::To<&Recovery::AskForCode>(this));
    SetVerificationCodeCommand(Command::To<&Recovery::SendCode>(this));
    SetNewPasswordCommand(Command::To<&Recovery::SetPassword>(this));
    SetSignInCommand(Command::To<&Recovery::SignIn>(this));
    SetTogglePasswordVisibilityCommand(Command::To<&Recovery::TogglePasswordVisibility>(this));
    SetHelpCommand(Command::To<&Recovery::AskForHelp>(this));
    SetDismissHelpCommand(Command::To<&Recovery::DismissHelp>(this));
    SetSendANewCodeCommand(Command::To<&Recovery::SendANewCode>(this));
    SetDismissCommand(Command::To<&Recovery::Dismiss>(this));
    _passwords.Mask(true);
    _inputVerificationCodeSingle->SetCharacterLimit(codeLength);
    SetState(VerificationCodeOnly() ? State::VerificationCode : State::VerificationEmail);
    LoginEvents::VerificationAttemptResponseEvent::RegisterListener<&Recovery::OnVerificationAttempt>(this);
}

void ForgotPasswordViewModel::SetState(State state)
{
    using enum State;
    _state = state;
    SetLoadingSpinnerActive(static_cast<int>(state) < 0);
    SetShown(_groupVerificationEmail, state == VerificationEmail);
    SetShown(_groupVerificationCode, state == VerificationCode);
    SetShown(_groupNewPassword, state == NewPassword);
    SetShown(_groupSignIn, state == State::SignIn);
    const char* key = state == VerificationEmail  ? "title_password_reset_verification_email"
                      : state == VerificationCode ? "title_password_reset_verification_code"
                      : state == NewPassword      ? "title_password_reset_new_password"
                      : state == State::SignIn    ? "title_password_reset_sign_in"
                                                  : nullptr;
    if (key) SetTitleText(Translate(key));
}

std::string ForgotPasswordViewModel::Email() const
{
    return LoginService::SanitizeEmail(_inputVerificationEmail->Text());
}

// --- The player's address

Task<> ForgotPasswordViewModel::AskForCode()
{
    const std::string email = Email();
    SetEmailOk(LoginService::IsEmailOk(email));
    if (!EmailOk()) co_return;
    SetState(State::PendingVerificationEmailResponse);
    const auto reply = co_await PlayerLaunch::TryRecover(email);
    if (reply.Succeeded())
    {
        _username = reply.player->zorvikAccount.username.empty() ? email : reply.player->zorvikAccount.username;
        net::LoadingStep::Fire("forgotPwEmailComplete");
        SetState(State::VerificationCode);
        net::LoadingStep::Fire("forgotPw2faShown");
        co_return;
    }
    GenericDialog::Show("title_login_error", reply.loginDiagnosis.DisplayKey());
    SetState(State::VerificationEmail);
}

// --- The code

void ForgotPasswordViewModel::OnVerificationCodeInputChanged(const std::string&)
{
    SetTwoFactorOk(true);
}

void ForgotPasswordViewModel::OnVerificationCodeInputSelected()
{
    _inputVerificationCodeSingle->SetTextSilently("");
}

Task<> ForgotPasswordViewModel::SendCode()
{
    SetTwoFactorOk(true);
    const std::string code = _inputVerificationCodeSingle->Text();
    if (int number = 0; Utf16Length(code) != codeLength || !StandardParser::ParseInt(code, number)) return DoneTask();
    SetState(State::PendingVerificationCodeResponse);
    if (!VerificationCodeOnly()) return TryReset(code);
    LoginEvents::InputVerificationCodeEvent::Fire(code, false);
    return DoneTask();
}

void ForgotPasswordViewModel::OnVerificationAttempt(VerificationAttemptResult result)
{
    if (result == VerificationAttemptResult::Unanswered) SetNewCodeSent(false);
    if (!VerificationCodeOnly() || _state != State::PendingVerificationCodeResponse) return;
    SetTwoFactorOk(result == VerificationAttemptResult::Success || result == VerificationAttemptResult::Unanswered);
    if (result != VerificationAttemptResult::Success) SetState(State::VerificationCode);
}

Task<> ForgotPasswordViewModel::TryReset(std::string code)
{
    const auto reply = co_await PlayerLaunch::TryReset(_username, code);
    SetTwoFactorOk(reply.Succeeded() || !reply.HasAnswered());
    if (reply.Succeeded()) net::LoadingStep::Fire("forgotPw2faComplete");
    SetState(reply.Succeeded() ? State::NewPassword : State::VerificationCode);
    if (!reply.HasAnswered()) LoginService::ShowError().Forget();
}

Task<> ForgotPasswordViewModel::SendANewCode()
{
    SetNewCodeSent(VerificationCodeOnly());
    SetHelpRequested(false);
    SetTwoFactorOk(true);
    if (VerificationCodeOnly())
    {
        LoginEvents::InputVerificationCodeEvent::Fire("", true);
        co_return;
    }
    co_await AskForCode();
    SetNewCodeSent(_state == State::VerificationCode);
}

// --- Another password

Task<> ForgotPasswordViewModel::SetPassword()
{
    const std::string password = _inputNewPassword1->Text();
    SetPasswordsMatch(password == _inputNewPassword2->Text());
    std::string reason;
    SetPasswordOk(LoginService::IsPasswordOk(password, reason));
    SetPasswordFailureReason(reason);
    if (!PasswordsMatch() || !PasswordOk()) co_return;
    SetState(State::PendingNewPasswordResponse);
    const std::string hash = co_await The<LoginService>().Hash(Email(), password);
    net::LoginResponse reply; // stays empty without a hash: the platform gave no salt
    if (!hash.empty()) reply = co_await PlayerLaunch::TryPassword({.username = Email(), .newHash = hash});
    if (!reply.Succeeded())
    {
        net::LoadingStep::Fire("forgotPwNewPwError");
        SetState(State::NewPassword);
        co_return;
    }
    net::LoadingStep::Fire("forgotPwNewPwComplete");
    WaitForEntry(The<LoginService>().EnterWithNewPassword(std::move(reply), hash)).Forget();
}

// Waits for the player's entry into the game in a flow of its own, so that the button doesn't stay busy: the player may
// have to answer more questions.
Task<> ForgotPasswordViewModel::WaitForEntry(Task<> entering)
{
    co_await WhenAny(entering);
    SetState(State::NewPassword); // the player didn't get in
}

Task<> ForgotPasswordViewModel::TogglePasswordVisibility()
{
    SetPasswordVisibilityToggled(!PasswordVisibilityToggled());
    _passwords.Mask(PasswordVisibilityToggled());
    return DoneTask();
}

Task<> ForgotPasswordViewModel::SignIn()
{
    if (!_inputSignInEmail || !_inputSignInPassword) co_return;
    const std::string email = LoginService::SanitizeEmail(_inputSignInEmail->Text());
    SetState(State::PendingSignInResponse);
    const std::string hash = co_await The<LoginService>().Hash(email, _inputSignInPassword->Text());
    const auto request = LoginService::RequestWith(LoginService::Credentials(email, hash));
    net::LoginResponse reply{{.statusCode = 400}}; // stays so without a hash: nothing is sent
    if (!hash.empty()) reply = co_await LoginService::LogIn(request);
    The<LoginService>().GoOnWith(std::move(reply), request, hash).Forget();
}

void ForgotPasswordViewModel::OnEndInputSendTelemetry(const std::string& loadingStep)
{
    if (!loadingStep.empty()) net::LoadingStep::Fire(loadingStep);
}

// --- Help

Task<> ForgotPasswordViewModel::AskForHelp()
{
    SetHelpRequested(true);
    return DoneTask();
}

Task<> ForgotPasswordViewModel::DismissHelp()
{
    SetHelpRequested(false);
    return DoneTask();
}

// Closes whichever dialog is open. A login that waits for the code notices this, and ends.
void ForgotPasswordViewModel::CloseBoth()
{
    auto& director = The<ScreenDirector>();
    for (const char* address : {codeForm, recoveryDialog})
        if (director.IsScreenOrDialogInStack(address)) director.PopDialog(address).Forget();
}

Task<> ForgotPasswordViewModel::Dismiss()
{
    CloseBoth();
    return DoneTask();
}
} // namespace login
