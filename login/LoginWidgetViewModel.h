#pragma once
// The panel with all ways to play: as a guest, signed in, signed up; and to sign out again. Its template is
// "widget-login"; the login screen and the settings have it.
//
//     { "template": "widget-login", "name": "Login" }
//
//     _login->FetchData(false);          // fills the panel; it follows the player's account by itself
#include "login/WithoutRecord.h"
#include "net/PlayerLaunch.h"
#include "toolkit/screens/ScreenController.h"

namespace gamemsg
{
struct AccountDetailsT;
}

namespace login
{
class LoginWidgetViewModel : public WithoutRecord<LoginWidgetModel>
{
    REFLECTED(LoginWidgetViewModel)
  public:
    PROPERTY(bool, IsGoogleSupported)
    PROPERTY(bool, IsAppleSupported)
    PROPERTY(bool, IsDravoniPlaySupported)
    PROPERTY(bool, IsSsoSupported)
    PROPERTY(bool, SignedIn)
    PROPERTY(bool, SignedInApple)
    PROPERTY(bool, SignedInDravoni)
    PROPERTY(bool, SignedInGoogle)
    PROPERTY(bool, SignedInZorvik)
    PROPERTY(bool, AwaitsEmail) // the player has to follow the link in an e-mail
    PROPERTY(std::string, AwaitedEmailText)
    PROPERTY(std::string, AccountAvatar)
    PROPERTY(std::string, AccountName)
    PROPERTY(std::string, AccountLevel)
    PROPERTY(std::shared_ptr<engine::Command>, OpenLoginDialogCommand)
    PROPERTY(std::shared_ptr<engine::Command>, LoginAsGuestCommand)
    PROPERTY(std::shared_ptr<engine::Command>, CreateAccountCommand)
    PROPERTY(std::shared_ptr<engine::Command>, CreateAccountWithAppleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, CreateAccountWithDravoniCommand)
    PROPERTY(std::shared_ptr<engine::Command>, CreateAccountWithGoogleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, OpenSoundSettingsCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ViewProfileCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignOutOfZorvikCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignOutOfAppleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignOutOfGoogleCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignOutOfDravoniCommand)
    PROPERTY(std::shared_ptr<engine::Command>, SignOutCompletelyCommand)

    void OnCreated() override;
    void OnStarted() override;

    void FetchData(bool forceShow); // forced, shows the panel again after it was hidden
    void Hide();

  private:
    using Providers = net::LoginProviderType;

    Task<> OpenLoginDialog();
    Task<> LoginAsGuest();
    template <Providers provider>
    Task<> CreateAccount();
    Task<> OpenSoundSettings();
    Task<> ViewProfile();
    template <Providers providers>
    Task<> SignOut();

    void OnTokenUpdated(const std::string&);
    void OnDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>&);

    bool _ignoreHide = false; // set where the panel lists the player's accounts, and stays visible
    bool _hidden = false;
};

// A dialog with the player's own account.
class LoginProfileController : public ScreenDialogController
{
    REFLECTED(LoginProfileController)
};
} // namespace login
