#pragma once
// A dialog that asks the player a question:
//
//     Task<> LeaveGame()
//     {
//         if (co_await ConfirmationDialog::Ask({.titleText = "title_leave", .bodyText = "desc_leave"}) ==
//             ConfirmationDialog::RequestState::Confirm) …
//     }
//
// Ask closes the dialog with the first answer; if the dialog is closed otherwise, the answer is `Close`. A callback
// gets the dialog and decides when to close it: it may leave it open to do something first, or to refuse the answer.
// Until the callback's task has ended, the dialog takes no other answer.
#include "widgets/AnsweringDialog.h"
#include "widgets/GenericDialog.h"

class ThemedZorvikTextButton;

class ConfirmationDialog : public AnsweringDialog
{
    REFLECTED(ConfirmationDialog)
  public:
    enum class RequestState
    {
        Confirm,
        Cancel,
        Close
    };

    using Callback = Delegate<Task<>(RequestState, Ref<ScreenDialogController>)>;

    struct InitData
    {
        Callback callback; // without one, every button closes the dialog
        std::string titleText, bodyText;
        std::string cancelButtonText, confirmButtonText; // by default "btn_cancel" and "btn_confirm"
        bool showCancelButton = true, showConfirmButton = true;
        bool localize = true; // whether the texts are keys
        bool showCloseButton = false;
        bool cancelOnDividerClick = true; // a tap outside the dialog cancels too
        DialogLinks componentOptions = DialogLinks::None;
    };

    static constexpr const char* address = "ui-screen-confirmation";

    // `dialog` can be another template whose root is a ConfirmationDialog.
    static void Show(InitData data, std::string dialog = address);
    static Task<RequestState> Ask(InitData data, std::string dialog = address);

    Task<> OnBeginScreen(Any userData) override;

    void ConfirmPressed() { Give(AnswerWith(RequestState::Confirm)); }
    void CancelPressed() { Give(AnswerWith(RequestState::Cancel)); }
    void ClosePressed() { Give(AnswerWith(RequestState::Close)); }

  private:
    Answer AnswerWith(RequestState state) const;
    Answer AnswerOfCancel() override { return AnswerWith(RequestState::Close); }

    Ref<ZorvikText> _titleText, _bodyText;
    Ref<ThemedZorvikTextButton> _cancelButton, _confirmButton;
    Ref<ZorvikButton> _closeButton;
    Ref<engine::Component> _clipboardableComponent, _hyperlinkComponent;
    Callback _callback;
};
