#include "login/LoginWidgetViewModel.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "engine/ui/Command.h"
#include "login/DravoniPlay.h"
#include "login/LoginEvents.h"
#include "login/LoginService.h"
#include "login/SigninSignupDialog.h"
#include "net/ConnectionEvents.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "shell/EntryPoint.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/ShowDialog.h"

using engine::Command;

namespace login
{
using enum net::LoginProviderType;
using Widget = LoginWidgetViewModel;

REFLECT(LoginWidgetViewModel, ViewModel, Prop(IsGoogleSupported), Prop(IsAppleSupported), Prop(IsDravoniPlaySupported),
        Prop(IsSsoSupported), Prop(SignedIn), Prop(SignedInApple), Prop(SignedInDravoni), Prop(SignedInGoogle),
        Prop(SignedInZorvik), Prop(AwaitsEmail), Prop(AwaitedEmailText), Prop(AccountAvatar), Prop(AccountName),
        Prop(AccountLevel), Prop(OpenLoginDialogCommand), Prop(LoginAsGuestCommand), Prop(CreateAccountCommand),
        Prop(CreateAccountWithAppleCommand), Prop(CreateAccountWithDravoniCommand),
        Prop(CreateAccountWithGoogleCommand), Prop(OpenSoundSettingsCommand), Prop(ViewProfileCommand),
        Prop(SignOutOfZorvikCommand), Prop(SignOutOfAppleCommand), Prop(SignOutOfGoogleCommand),
        Prop(SignOutOfDravoniCommand), Prop(SignOutCompletelyCommand), Field(_ignoreHide))

void LoginWidgetViewModel::OnCreated()
{
    SetOpenLoginDialogCommand(Command::To<&Widget::OpenLoginDialog>(this));
    SetLoginAsGuestCommand(Command::To<&Widget::LoginAsGuest>(this));
    SetCreateAccountCommand(Command::To<&Widget::CreateAccount<None>>(this));
    SetCreateAccountWithAppleCommand(Command::To<&Widget::CreateAccount<Apple>>(this));
    SetCreateAccountWithDravoniCommand(Command::To<&Widget::CreateAccount<DravoniPlay>>(this));
    SetCreateAccountWithGoogleCommand(Command::To<&Widget::CreateAccount<GooglePlay>>(this));
    SetOpenSoundSettingsCommand(Command::To<&Widget::OpenSoundSettings>(this));
    SetViewProfileCommand(Command::To<&Widget::ViewProfile>(this));
    SetSignOutOfZorvikCommand(Command::To<&Widget::SignOut<Zorvik>>(this));
    SetSignOutOfAppleCommand(Command::To<&Widget::SignOut<Apple>>(this));
    SetSignOutOfGoogleCommand(Command::To<&Widget::SignOut<GooglePlay>>(this));
    SetSignOutOfDravoniCommand(Command::To<&Widget::SignOut<DravoniPlay>>(this));
    SetSignOutCompletelyCommand(Command::To<&Widget::SignOut<Any>>(this));
    net::AccessTokenUpdated::RegisterListener<&Widget::OnTokenUpdated>(this);
    AccountDetailsUpdatedEvent::RegisterListener<&Widget::OnDetailsUpdated>(this);
    LoginEvents::HideLoginWidgetEvent::RegisterListener<&Widget::Hide>(this);
}

void LoginWidgetViewModel::OnStarted()
{
    FetchData(false);
    if (_ignoreHide) The<LoginService>().AwaitEmailAgain(); // this panel lists the player's accounts
}

void LoginWidgetViewModel::OnTokenUpdated(const std::string&)
{
    FetchData(false);
}

void LoginWidgetViewModel::OnDetailsUpdated(const std::shared_ptr<const gamemsg::AccountDetailsT>&)
{
    FetchData(false);
}

void LoginWidgetViewModel::FetchData(bool forceShow)
{
    if (_hidden && !forceShow) return;
    // The login screen exists before these services, and asks again when it shows the widget.
    if (!ServicesManager::Has<LoginService>() || !ServicesManager::Has<AccountService>()) return;
    if (std::exchange(_hidden, false)) Host()->SetActive(true);

    const auto& login = The<LoginService>();
    SetSignedIn(login.IsSignedInAny());
    SetSignedInApple(login.IsSignedIn(Apple));
    SetSignedInDravoni(login.IsSignedIn(DravoniPlay));
    SetSignedInGoogle(login.IsSignedIn(GooglePlay));
    SetSignedInZorvik(login.IsSignedIn(Zorvik));
    const std::string email = login.AwaitedEmail();
    SetAwaitedEmailText(Translate("desc_email_verify", email));
    SetAwaitsEmail(!email.empty());

    const auto& account = The<AccountService>();
    std::string heroId;
    bool isFallback = false;
    account.TryGetAccountAvatar(heroId, isFallback);
    if (const auto* hero = Row<SO_HeroData>(heroId)) SetAccountAvatar(hero->IconAddress);
    SetAccountName(account.GetAccountName());
    SetAccountLevel(std::to_string(account.GetLevel()));

    SetIsGoogleSupported(LoginService::ProviderIsSupported(GooglePlay));
    SetIsAppleSupported(LoginService::ProviderIsSupported(Apple));
    SetIsDravoniPlaySupported(LoginService::ProviderIsSupported(DravoniPlay) && DravoniPlayService::IsAvailable());
    SetIsSsoSupported(IsGoogleSupported() || IsAppleSupported() || IsDravoniPlaySupported());
}

void LoginWidgetViewModel::Hide()
{
    if (_ignoreHide) return;
    _hidden = true;
    Host()->SetActive(false);
}

Task<> LoginWidgetViewModel::OpenLoginDialog()
{
    SigninSignupDialog::ShowSignIn();
    return DoneTask();
}

Task<> LoginWidgetViewModel::LoginAsGuest()
{
    LoginEvents::ProceedOutOfLoginRequestedEvent::Fire();
    LoginEvents::HideLoginWidgetEvent::Fire();
    net::LoadingStep::Fire("guestPress");
    return DoneTask();
}

template <net::LoginProviderType provider>
Task<> LoginWidgetViewModel::CreateAccount()
{
    SigninSignupDialog::ShowSignUp(provider);
    return DoneTask();
}

Task<> LoginWidgetViewModel::OpenSoundSettings()
{
    ShowDialog("ui-screen-audio");
    return DoneTask();
}

Task<> LoginWidgetViewModel::ViewProfile()
{
    ShowDialog("ui-screen-login_profile");
    return DoneTask();
}

// --- Signing out

// Asks the player, and signs out of these providers. Not a member function, because the panel closes meanwhile.
static Task<> SignOutOf(net::LoginProviderType providers)
{
    const bool isAll = providers == Any;
    const char* consequence = !isAll                                ? "desc_signout_individual"
                              : The<LoginService>().IsSignedInAny() ? "desc_signout"
                                                                    : "desc_signout_guest";
    const auto answer =
        co_await ConfirmationDialog::Ask({.titleText = isAll ? "title_signout" : "title_signout_individual",
                                          .bodyText = consequence,
                                          .cancelButtonText = "btn_cancel",
                                          .confirmButtonText = "btn_signout_confirm",
                                          .cancelOnDividerClick = false});
    auto& director = The<ScreenDirector>();
    co_await director.PopAllDialogs(true);
    if (answer != ConfirmationDialog::RequestState::Confirm) co_return;
    auto circle = director.ShowLoadingCircle(true);
    const bool succeeded = co_await The<LoginService>().SignOut(!isAll, providers);
    circle.reset();
    if (isAll && succeeded) EntryPoint::RestartGame();
}

template <net::LoginProviderType providers>
Task<> LoginWidgetViewModel::SignOut()
{
    SignOutOf(providers).Forget();
    return DoneTask();
}

// --- Other panels

REFLECT(LoginProfileController, ScreenDialogController)
} // namespace login
