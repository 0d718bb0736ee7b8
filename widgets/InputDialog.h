#pragma once
// A dialog that asks for a line of text:
//
//     const auto answer = co_await InputDialog::Ask({.titleText = "title_rename_team", .prompt = team.name});
//     if (answer.state == InputDialog::RequestState::Confirm) Rename(answer.text);
//
// LiveFeedbackInputModal says what is wrong with the text while the player types, and accepts only a valid one.
#include "widgets/AnsweringDialog.h"

class ThemedZorvikTextButton;
class ZorvikText;

namespace engine
{
class InputField;
}

class InputDialog : public AnsweringDialog
{
    REFLECTED(InputDialog)
  public:
    enum class RequestState
    {
        Confirm,
        Cancel,
        Close
    };

    // Gets the answer and the current text. It closes the dialog, or leaves it open to refuse the text.
    using Callback = Delegate<Task<>(RequestState, std::string, Ref<ScreenDialogController>)>;

    struct InitData
    {
        Callback callback; // without one, every button closes the dialog
        std::string titleText, bodyText;
        std::string cancelButtonText, confirmButtonText; // by default "btn_cancel" and "btn_confirm"
        bool showCancelButton = true;                    // also for the close button
        bool showConfirmButton = true;
        bool localize = true; // whether the texts are keys
        std::string prompt;   // the field's initial text
    };

    struct Result
    {
        RequestState state = RequestState::Close;
        std::string text;
    };

    static void Show(InitData data);
    static Task<Result> Ask(InitData data);

    Task<> OnBeginScreen(Any userData) override;
    virtual void OnInputSubmit(const std::string& /*text*/) { ConfirmPressed(); } // called by the return key

    virtual void ConfirmPressed() { Give(AnswerWith(RequestState::Confirm)); }
    void CancelPressed() { Give(AnswerWith(RequestState::Cancel)); }
    void ClosePressed() { Give(AnswerWith(RequestState::Close)); }

  protected:
    void Begin(const InitData& data);
    engine::InputField* Field() const { return &*_inputField; }
    ThemedZorvikTextButton* ConfirmButton() const { return _confirmButton.Get(); }

  private:
    Answer AnswerWith(RequestState state) const;
    Answer AnswerOfCancel() override { return AnswerWith(RequestState::Cancel); }

    Ref<ZorvikText> _titleText, _bodyText;
    Ref<engine::InputField> _inputField;
    Ref<ThemedZorvikTextButton> _cancelButton, _confirmButton;
    Ref<ZorvikButton> _closeButton;
    Callback _callback;
};

class LiveFeedbackInputModal : public InputDialog
{
    REFLECTED(LiveFeedbackInputModal)
  public:
    struct Verdict
    {
        bool ok = false;
        std::string text; // a key; shown below the field
    };

    using Feedback = Delegate<Verdict(const std::string&)>;

    static void Show(InitData data, Feedback feedback);
    static Task<Result> Ask(InitData data, Feedback feedback);

    Task<> OnBeginScreen(Any userData) override;
    void OnInputSubmit(const std::string&) override {}
    void ConfirmPressed() override;

  private:
    void OnValueChanged(const std::string& text);

    Ref<ZorvikText> _feedbackText;
    Feedback _feedback;
    std::string _currentFeedback;
};
