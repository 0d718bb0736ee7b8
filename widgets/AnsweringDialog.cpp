#include "widgets/AnsweringDialog.h"
#include "services/Mark.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"

REFLECT(AnsweringDialog, ScreenDialogController)

void AnsweringDialog::Give(Answer answer)
{
    if (_isAnswering) return;
    if (answer)
        Run(std::move(answer)).Forget(); // not in the button's action, which would block all other buttons
    else
        PopDialog(true).Forget();
}

Task<> AnsweringDialog::Run(Answer answer)
{
    const Mark answering(_isAnswering);
    co_await answer(this);
}

Task<> AnsweringDialog::DialogDidCancel()
{
    if (_isAnswering) co_return;
    const Answer answer = AnswerOfCancel();
    co_await GoOnAfter{ScreenDialogController::DialogDidCancel()};
    if (answer) answer(this).Forget();
}

void AnsweringDialog::SetCaption(ThemedZorvikTextButton* button, bool isShown, const std::string& text,
                                 const char* keyWithoutText, bool localize)
{
    if (!button) return;
    button->Host()->SetActive(isShown);
    if (text.empty())
        button->SetLocalizedString(keyWithoutText);
    else
        button->SetText(localize ? Translate(text) : text);
}
