#pragma once
// The view model of two dialogs. In one, a player who has forgotten the password asks for a code, types it, and chooses
// a new password; in the other, the player types the code that the platform requires at a login.
//
//     co_await ForgotPasswordViewModel::Show();                       // both end when the dialog has closed
//     co_await ForgotPasswordViewModel::ShowAsVerificationCode();     // LoginService gets the code
#include "login/PasswordFields.h"
#include "login/WithoutRecord.h"

namespace net
{
enum class VerificationAttemptResult : std::int32_t;
}

namespace login
{
class ForgotPasswordViewModel : public WithoutRecord<ForgotPasswordModel>
{
    REFLECTED(ForgotPasswordViewModel)
  public:
    static constexpr const char* codeForm = "ui-screen-verification_code";

    static Task<> Show();
    static Task<> ShowAsVerificationCode();
    static void CloseBoth(); // closes whichever dialog is open

    enum class State : std::int32_t // the negative ones wait for the platform
    {
        VerificationEmail = 10,
        PendingVerificationEmailResponse = -10,
        VerificationCode = 20,
        PendingVerificationCodeResponse = -20,
        NewPassword = 30,
        PendingNewPasswordResponse = -30,
        SignIn = 40,
        PendingSignInResponse = -40
    };

    PROPERTY(bool, VerificationCodeOnly)
    PROPERTY(std::string, TitleText)
    PROPERTY(bool, LoadingSpinnerActive)
    PROPERTY(bool, EmailOk, true)
    PROPERTY(bool, TwoFactorOk, true)
    PROPERTY(bool, PasswordOk, true)
    PROPERTY(std::string, PasswordFailureReason)
    PROPERTY(bool, PasswordsMatch, true)
    PROPERTY(bool, NewCodeSent)
    PROPERTY(bool, HelpRequested)
    PROPERTY(bool, PasswordVisibilityToggled, true)
    PROPERTY(std::shared_ptr<engine::Command>, VerificationEmailCommand)
    PROPERTY(std::shared_ptr<engine::Command>, VerificationCodeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, NewPasswordCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignInCommand)
    PROPERTY(std::shared_ptr<engine::Command>, TogglePasswordVisibilityCommand)
    PROPERTY(std::shared_ptr<engine::Command>, HelpCommand)
    PROPERTY(std::shared_ptr<engine::Command>, DismissHelpCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SendANewCodeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, DismissCommand)

    void OnCreated() override;

    void OnVerificationCodeInputChanged(const std::string&);
    void OnVerificationCodeInputSelected();
    void OnEndInputSendTelemetry(const std::string& loadingStep);

  private:
    void SetState(State state);
    Task<> AskForCode();
    Task<> SendCode();
    Task<> TryReset(std::string code);
    Task<> SetPassword();
    Task<> WaitForEntry(Task<> entering);
    Task<> SignIn();
    Task<> TogglePasswordVisibility();
    Task<> AskForHelp();
    Task<> DismissHelp();
    Task<> SendANewCode();
    Task<> Dismiss();
    void OnVerificationAttempt(net::VerificationAttemptResult result);

    std::string Email() const;

    std::string _username; // the platform's name for a player who has forgotten the password
    Ref<engine::SceneObject> _groupVerificationEmail, _groupVerificationCode, _groupNewPassword, _groupSignIn;
    Ref<engine::InputField> _inputVerificationEmail, _inputVerificationCodeSingle, _inputNewPassword1,
        _inputNewPassword2, _inputSignInEmail, _inputSignInPassword;
    PasswordFields _passwords;
    State _state = State::VerificationEmail;
};
} // namespace login
