#include "login/SigninSignupDialog.h"
#include "engine/ui/Controls.h"
#include "login/SigninSignupViewModel.h"
#include "net/ConnectionEvents.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ShowDialog.h"

namespace login
{
REFLECT(SigninSignupDialog, ScreenDialogController, Field(_viewModel), Field(_tosToggle1), Field(_tosToggle2),
        Method(OnTosChanged), Method(OnOtherTosChanged), Method(OnEndInputSendTelemetry))

static void Open(SigninSignupDialog::InitData data)
{
    data.tosRequired = The<ScreenDirector>().GetCurrentScreenKey() == "login";
    ShowDialog("ui-screen-signin_signup", data);
}

void SigninSignupDialog::ShowSignIn(bool headless)
{
    net::LoadingStep::Fire("signInSelect");
    Open({.headless = headless});
}

void SigninSignupDialog::ShowSignUp(net::LoginProviderType forcedProvider, bool headless)
{
    net::LoadingStep::Fire("createSelect");
    Open({.signUpMode = true, .headless = headless, .forcedLoginProvider = forcedProvider});
}

Task<> SigninSignupDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    _viewModel->FetchData(data ? *data : InitData());
    return DoneTask();
}

void SigninSignupDialog::GetTosState(bool& tos1, bool& tos2) const
{
    tos1 = _tosToggle1->On();
    tos2 = _tosToggle2->On();
}

void SigninSignupDialog::TellTerms()
{
    bool tos1 = false, tos2 = false;
    GetTosState(tos1, tos2);
    _viewModel->SetTosAccepted(tos1 && tos2);
}

void SigninSignupDialog::OnTosChanged(bool on)
{
    if (on) net::LoadingStep::Fire("createTos1Accept");
    TellTerms();
}

void SigninSignupDialog::OnOtherTosChanged(bool on)
{
    if (on) net::LoadingStep::Fire("createTos2Accept");
    TellTerms();
}

void SigninSignupDialog::OnEndInputSendTelemetry(const std::string& loadingStep)
{
    if (!loadingStep.empty()) net::LoadingStep::Fire(loadingStep);
}
} // namespace login
