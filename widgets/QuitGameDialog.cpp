#include "widgets/QuitGameDialog.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(QuitGameDialog, AnsweringDialog, Field(_quitMessageText), Method(QuitPressed), Method(CancelPressed))

struct QuitGameInitData
{
    QuitGameDialog::Callback callback;
    std::string message;
};

static constexpr const char* address = "ui-screen-quit_game";

void QuitGameDialog::Show(std::string quitMessage, Callback callback)
{
    ShowDialog(address, QuitGameInitData{std::move(callback), std::move(quitMessage)});
}

Task<QuitGameDialog::RequestState> QuitGameDialog::Ask(std::string quitMessage)
{
    const auto given = std::make_shared<RequestState>(RequestState::Cancel);
    const Callback remember = [given](RequestState state, const Ref<ScreenDialogController>& dialog) {
        *given = state;
        return dialog ? dialog->PopDialog(true) : DoneTask();
    };
    co_await ShowDialogUntilGone(address, QuitGameInitData{remember, std::move(quitMessage)});
    co_return *given;
}

Task<> QuitGameDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<QuitGameInitData>();
    if (!data) return DoneTask();
    _callback = data->callback;
    _quitMessageText->SetText(Translate(data->message));
    return DoneTask();
}

AnsweringDialog::Answer QuitGameDialog::AnswerWith(RequestState state) const
{
    if (!_callback) return {};
    return [callback = _callback, state](Ref<ScreenDialogController> dialog) {
        return callback(state, std::move(dialog));
    };
}
