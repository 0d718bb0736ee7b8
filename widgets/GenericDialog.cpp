#include "widgets/GenericDialog.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(GenericDialog, ScreenDialogController, Field(_title), Field(_body), Field(_confirmButton), Field(_closeButton),
        Field(_clipboardableComponent), Field(_hyperlinkComponent))

static constexpr const char *address = "ui-screen-generic_dialog",
                            *scrollableAddress = "ui-screen-scrollable_generic_dialog";

void GenericDialog::Show(InitData data)
{
    ShowDialog(address, std::move(data));
}

void GenericDialog::Show(std::string title, std::string body, bool showsCloseButton, bool cancelOnDividerClick,
                         bool showConfirmButton, Delegate<void()> onDone)
{
    Show({.title = std::move(title),
          .body = std::move(body),
          .showsCloseButton = showsCloseButton,
          .showsConfirmButton = showConfirmButton,
          .cancelOnDividerClick = cancelOnDividerClick,
          .onDone = std::move(onDone)});
}

void GenericDialog::ShowScrollable(InitData data)
{
    ShowDialog(scrollableAddress, std::move(data));
}

Task<> GenericDialog::Ask(InitData data)
{
    return ShowDialogUntilGone(address, std::move(data));
}

static void Enable(const Ref<engine::Component>& component, bool enabled)
{
    if (component) component->SetEnabled(enabled);
}

Task<> GenericDialog::OnBeginScreen(Any userData)
{
    for (const auto& button : {_confirmButton, _closeButton})
        if (button) button->AddActionCallback(ButtonAction::To<&GenericDialog::ClosePressed>(this));
    const auto* data = userData.Get<InitData>();
    if (!data) return DoneTask();
    const auto text = [data](const std::string& key) { return data->prelocalized ? key : Translate(key); };
    _title->SetText(text(data->title));
    _body->SetText(text(data->body));
    SetCancelOnDialogDividerClick(data->cancelOnDividerClick);
    _confirmButton->Host()->SetActive(data->showsConfirmButton);
    _closeButton->Host()->SetActive(data->showsCloseButton);
    Enable(_clipboardableComponent, data->componentOptions == DialogLinks::Clipboardable);
    Enable(_hyperlinkComponent, data->componentOptions == DialogLinks::Hyperlinkable);
    _onDone = data->onDone;
    return DoneTask();
}

Task<> GenericDialog::ClosePressed()
{
    co_await GoOnAfter{PopDialog(true)};
    std::exchange(_onDone, {})();
}

// A tap outside the dialog must not leave the caller waiting forever.
Task<> GenericDialog::DialogDidCancel()
{
    co_await GoOnAfter{ScreenDialogController::DialogDidCancel()};
    if (The<ScreenDirector>().IndexInAllStacks(this) < 0) std::exchange(_onDone, {})();
}
