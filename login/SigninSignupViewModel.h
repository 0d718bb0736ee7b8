#pragma once
// Holds what the player types to sign in or up, and the messages about it. See SigninSignupDialog.
#include "login/PasswordFields.h"
#include "login/SigninSignupDialog.h"
#include "login/WithoutRecord.h"

namespace login
{
class SigninSignupViewModel : public WithoutRecord<SigninSignupModel>
{
    REFLECTED(SigninSignupViewModel)
  public:
    PROPERTY(bool, IsGoogleSupported)
    PROPERTY(bool, IsAppleSupported)
    PROPERTY(bool, IsDravoniPlaySupported)
    PROPERTY(bool, IsSsoSupported)
    PROPERTY(bool, PasswordVisibilityToggled, true)
    PROPERTY(bool, TosRequired)
    PROPERTY(bool, IsHeadless)
    PROPERTY(bool, TosMissing) // the player has to tick both boxes before signing up
    PROPERTY(std::string, Title)
    PROPERTY(bool, HelpRequested)
    PROPERTY(std::string, MailSentText) // says to which address
    PROPERTY(bool, NewCodeSent)
    PROPERTY(bool, EmailOk, true)
    PROPERTY(bool, PasswordOk, true)
    PROPERTY(std::string, EmailFailureReason)
    PROPERTY(std::string, PasswordFailureReason)
    PROPERTY(std::string, MatchFailureReason)
    PROPERTY(bool, PasswordsMatch, true)
    PROPERTY(std::shared_ptr<engine::Command>, SignInGoogleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignUpGoogleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignInAppleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignUpAppleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignInDravoniPlayCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignUpDravoniPlayCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignInUsernamePasswordCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignUpUsernamePasswordCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SwitchToSignInCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SwitchToSignUpCommand)
    PROPERTY(std::shared_ptr<engine::Command>, TogglePasswordVisibilityCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ForgotPasswordCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SendANewCodeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, HelpCommand)
    PROPERTY(std::shared_ptr<engine::Command>, DismissHelpCommand)
    PROPERTY(std::shared_ptr<engine::Command>, DismissCommand) // closes the dialog for codes above this one

    void OnCreated() override;

    void FetchData(SigninSignupDialog::InitData data);

    bool IsViewingSignUp() const { return _isViewingSignUp; }
    void SetIsViewingSignUp(bool isViewingSignUp);
    bool WaitingFor2Fa() const { return _waitingFor2Fa; } // until the player has followed the link in the e-mail
    void SetWaitingFor2Fa(bool isWaiting);
    void SetTosAccepted(bool accepted);

  private:
    using Providers = net::LoginProviderType;

    template <Providers provider>
    Task<> SignIn();
    template <Providers provider>
    Task<> SignUp();
    Task<> SignUpWith(Providers provider);
    bool CanSignIn() const { return !_waitingFor2Fa; }
    bool CanSignUp() const { return !_waitingFor2Fa && !TosMissing(); }
    void OnTyped(const std::string&);
    void ForgetMistakes();
    void CheckCommands() const;

    Task<> SignInWithGoogle();
    Task<> SignInWithEmail();
    Task<> SignUpWithGoogle();
    Task<> SignUpWithEmail();
    Task<> WaitFor2Fa(std::string hash);

    Task<> SwitchToSignIn();
    Task<> SwitchToSignUp();
    Task<> TogglePasswordVisibility();
    Task<> ForgotPassword();
    Task<> SendANewCode();
    Task<> AskForHelp();
    Task<> DismissHelp();
    Task<> Dismiss();

    bool Check(const std::string& email, const std::string& password);

    Ref<engine::InputField> _signUpEmailField, _signUpPasswordField, _signUpPassword2Field, _signInEmailField,
        _signInPasswordField;
    PasswordFields _passwords;
    bool _isViewingSignUp = false, _waitingFor2Fa = false;
};
} // namespace login
