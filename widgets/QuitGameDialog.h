#pragma once
// Whether to leave the battle.
//
//     if (co_await QuitGameDialog::Ask("body_quit_level") == QuitGameDialog::RequestState::Quit) …
#include "widgets/GenericDialog.h"

class QuitGameDialog : public ScreenDialogController
{
    REFLECTED(QuitGameDialog)
  public:
    enum class RequestState
    {
        Quit,
        Cancel
    };

    // Closes the dialog that it gets.
    using Callback = Delegate<Task<>(RequestState, Ref<ScreenDialogController>)>;

    static void Show(std::string quitMessage, Callback callback);
    static Task<RequestState> Ask(std::string quitMessage); // closed otherwise, it has answered `Cancel`

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;

  private:
    void QuitPressed() { Answer(RequestState::Quit); }
    void CancelPressed() { Answer(RequestState::Cancel); }
    void Answer(RequestState state);
    Task<> RunCallback(RequestState state);

    Ref<ZorvikText> _quitMessageText;
    Ref<ZorvikButton> _quitButton, _closeButton;
    Callback _callback;
    bool _isAnswering = false;
};
