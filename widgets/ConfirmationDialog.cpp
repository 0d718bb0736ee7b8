#include "widgets/ConfirmationDialog.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(ConfirmationDialog, AnsweringDialog, Field(_titleText), Field(_bodyText), Field(_cancelButton),
        Field(_confirmButton), Field(_closeButton), Field(_clipboardableComponent), Field(_hyperlinkComponent),
        Method(CancelPressed), Method(ConfirmPressed), Method(ClosePressed))

void ConfirmationDialog::Show(InitData data, std::string dialog)
{
    ShowDialog(std::move(dialog), std::move(data));
}

Task<ConfirmationDialog::RequestState> ConfirmationDialog::Ask(InitData data, std::string dialog)
{
    const auto given = std::make_shared<RequestState>(RequestState::Close);
    data.callback = [given](RequestState state, const Ref<ScreenDialogController>& shown) {
        *given = state;
        return shown ? shown->PopDialog(true) : DoneTask();
    };
    co_await ShowDialogUntilGone(std::move(dialog), std::move(data));
    co_return *given;
}

Task<> ConfirmationDialog::OnBeginScreen(Any userData)
{
    const auto* given = userData.Get<InitData>();
    const InitData data = given ? *given : InitData{};
    _callback = data.callback;
    SetShown(_closeButton, data.showCloseButton);
    if (_clipboardableComponent)
        _clipboardableComponent->SetEnabled(data.componentOptions == DialogLinks::Clipboardable);
    if (_hyperlinkComponent) _hyperlinkComponent->SetEnabled(data.componentOptions == DialogLinks::Hyperlinkable);
    const auto text = [&](const std::string& key) { return data.localize ? Translate(key) : key; };
    _titleText->SetText(text(data.titleText));
    _bodyText->SetText(text(data.bodyText));
    SetCaption(_cancelButton.Get(), data.showCancelButton, data.cancelButtonText, "btn_cancel", data.localize);
    SetCaption(_confirmButton.Get(), data.showConfirmButton, data.confirmButtonText, "btn_confirm", data.localize);
    SetCancelOnDialogDividerClick(data.cancelOnDividerClick);
    return DoneTask();
}

AnsweringDialog::Answer ConfirmationDialog::AnswerWith(RequestState state) const
{
    if (!_callback) return {};
    return [callback = _callback, state](Ref<ScreenDialogController> dialog) {
        return callback(state, std::move(dialog));
    };
}
