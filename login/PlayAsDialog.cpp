#include "login/PlayAsDialog.h"
#include "engine/ui/Controls.h"
#include "net/ConnectionEvents.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ErrorableCheckboxConfirmWidget.h"
#include "widgets/ShowDialog.h"

namespace login
{
REFLECT(PlayAsDialog, ScreenDialogController, Field(_widgets), Field(_tosToggle1), Field(_tosToggle2),
        Field(_guestUndead), Field(_gpgUndead), Field(_titleText), Field(_updateDescriptionText), Method(OnTosChanged),
        Method(OnOtherTosChanged))
REFLECT(PrivacyPolicyDialog, ScreenDialogController, Field(_body), Method(Close))

Task<bool> PlayAsDialog::Ask(InitData data)
{
    const auto accepted = data.accepted;
    co_await ShowDialogUntilGone("ui-screen-play_as", std::move(data));
    co_return *accepted;
}

Task<> PlayAsDialog::OnBeginScreen(Any userData)
{
    const auto* given = userData.Get<InitData>();
    const InitData data = given ? *given : InitData();
    _tosToggle1->SetOn(data.tos1);
    _tosToggle2->SetOn(data.tos2);
    net::LoadingStep::Fire("guestTosShown");
    for (const auto& widget : _widgets) WaitForConfirmation(widget, data.accepted).Forget();
    SetShown(_updateDescriptionText, data.hasPreviouslyAccepted);
    const bool isGpg = data.gpg && !data.hasPreviouslyAccepted;
    _guestUndead->Show(!isGpg);
    _gpgUndead->Show(isGpg);
    if (data.hasPreviouslyAccepted)
    {
        _titleText->SetText(Translate("title_play_as_dialog_update"));
        const std::string caption = Translate("btn_play_as_dialog_update");
        _guestUndead->SetNormalButtonText(caption);
        _guestUndead->SetDisabledButtonText(caption);
    }
    return DoneTask();
}

Task<> PlayAsDialog::WaitForConfirmation(Ref<ErrorableCheckboxConfirmWidget> widget, std::shared_ptr<bool> accepted)
{
    *accepted = co_await widget->Init();
    co_await PopDialog(true);
}

void PlayAsDialog::OnTosChanged(bool on)
{
    if (on) net::LoadingStep::Fire("guestTos1Accept");
}

void PlayAsDialog::OnOtherTosChanged(bool on)
{
    if (on) net::LoadingStep::Fire("guestTos2Accept");
}

// --- The policy

struct PrivacyPolicyDialog::InitData
{
    std::string body;
    Delegate<void()> onDone;
};

void PrivacyPolicyDialog::Show(std::string body, Delegate<void()> onDone)
{
    ShowDialog("ui-screen-privacy_policy", InitData{std::move(body), std::move(onDone)});
}

Task<> PrivacyPolicyDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    if (!data) return DoneTask();
    std::string text = Translate(data->body);
    for (std::size_t at = 0; (at = text.find("\"\"", at)) != text.npos; at++) text.erase(at, 1); // tables double them
    _body->SetText(text);
    _onDone = data->onDone;
    The<ScreenDirector>().AddToOverlay(Host());
    return DoneTask();
}

Task<> PrivacyPolicyDialog::Close()
{
    const Delegate<void()> onDone = _onDone;
    co_await GoOnAfter{PopDialog(true)};
    if (onDone) onDone();
}
} // namespace login
