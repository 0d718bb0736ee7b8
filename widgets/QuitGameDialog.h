#pragma once
// Asks whether to leave the battle.
//
//     if (co_await QuitGameDialog::Ask("body_quit_level") == QuitGameDialog::RequestState::Quit) …
#include "widgets/AnsweringDialog.h"

class ZorvikText;

class QuitGameDialog : public AnsweringDialog
{
    REFLECTED(QuitGameDialog)
  public:
    enum class RequestState
    {
        Quit,
        Cancel
    };

    // The callback has to close the dialog that it gets.
    using Callback = Delegate<Task<>(RequestState, Ref<ScreenDialogController>)>;

    static void Show(std::string quitMessage, Callback callback);
    static Task<RequestState> Ask(std::string quitMessage); // `Cancel` if the dialog is closed otherwise

    Task<> OnBeginScreen(Any userData) override;

  private:
    Answer AnswerWith(RequestState state) const;
    Answer AnswerOfCancel() override { return AnswerWith(RequestState::Cancel); }
    void QuitPressed() { Give(AnswerWith(RequestState::Quit)); }
    void CancelPressed() { Give(AnswerWith(RequestState::Cancel)); }

    Ref<ZorvikText> _quitMessageText;
    Callback _callback;
};
