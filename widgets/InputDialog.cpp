#include "widgets/InputDialog.h"
#include "engine/ui/InputField.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(InputDialog, AnsweringDialog, Field(_titleText), Field(_bodyText), Field(_inputField), Field(_cancelButton),
        Field(_confirmButton), Field(_closeButton), Method(OnInputSubmit), Method(CancelPressed),
        Method(ConfirmPressed), Method(ClosePressed))
REFLECT(LiveFeedbackInputModal, InputDialog, Field(_feedbackText))

// The data that a LiveFeedbackInputModal is opened with.
struct FeedbackInitData
{
    InputDialog::InitData initData;
    LiveFeedbackInputModal::Feedback feedback;
};

static constexpr const char *address = "ui-screen-input_dialog",
                            *feedbackAddress = "ui-screen-live_feedback_input_dialog";

static InputDialog::Callback Remember(std::shared_ptr<InputDialog::Result> result)
{
    return
        [result](InputDialog::RequestState state, const std::string& text, const Ref<ScreenDialogController>& dialog) {
            *result = {state, text};
            return dialog ? dialog->PopDialog(true) : DoneTask();
        };
}

static Task<InputDialog::Result> AskFor(std::string dialog, Any data, std::shared_ptr<InputDialog::Result> result)
{
    co_await ShowDialogUntilGone(std::move(dialog), std::move(data));
    co_return *result;
}

void InputDialog::Show(InitData data)
{
    ShowDialog(address, std::move(data));
}

Task<InputDialog::Result> InputDialog::Ask(InitData data)
{
    auto result = std::make_shared<Result>();
    data.callback = Remember(result);
    return AskFor(address, std::move(data), std::move(result));
}

Task<> InputDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    Begin(data ? *data : InitData{});
    return DoneTask();
}

void InputDialog::Begin(const InitData& data)
{
    _callback = data.callback;
    SetShown(_closeButton, data.showCancelButton);
    const auto text = [&](const std::string& key) { return data.localize ? Translate(key) : key; };
    _titleText->SetText(text(data.titleText));
    _bodyText->SetText(text(data.bodyText));
    _inputField->SetText(data.prompt);
    _inputField->FocusOnAll();
    SetCaption(_cancelButton.Get(), data.showCancelButton, data.cancelButtonText, "btn_cancel", data.localize);
    SetCaption(_confirmButton.Get(), data.showConfirmButton, data.confirmButtonText, "btn_confirm", data.localize);
}

AnsweringDialog::Answer InputDialog::AnswerWith(RequestState state) const
{
    if (!_callback) return {};
    return [callback = _callback, state, text = _inputField->Text()](Ref<ScreenDialogController> dialog) {
        return callback(state, text, std::move(dialog));
    };
}

// --- with live feedback

static Any Wrap(InputDialog::InitData data, LiveFeedbackInputModal::Feedback feedback)
{
    for (std::size_t at = 0; (at = data.bodyText.find("\"\"", at)) != std::string::npos; at++)
        data.bodyText.erase(at, 1); // text tables double quotation marks
    return FeedbackInitData{std::move(data), std::move(feedback)};
}

void LiveFeedbackInputModal::Show(InitData data, Feedback feedback)
{
    ShowDialog(feedbackAddress, Wrap(std::move(data), std::move(feedback)));
}

Task<InputDialog::Result> LiveFeedbackInputModal::Ask(InitData data, Feedback feedback)
{
    auto result = std::make_shared<Result>();
    data.callback = Remember(result);
    return AskFor(feedbackAddress, Wrap(std::move(data), std::move(feedback)), std::move(result));
}

Task<> LiveFeedbackInputModal::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<FeedbackInitData>();
    if (data) _feedback = data->feedback;
    Begin(data ? data->initData : InitData{});
    engine::InputField& field = *Field();
    field.changed.Add<&LiveFeedbackInputModal::OnValueChanged>(this);
    // Mistakes are only explained once something was typed.
    if (ConfirmButton()) ConfirmButton()->SetInteractable(_feedback(field.Text()).ok);
    return DoneTask();
}

void LiveFeedbackInputModal::OnValueChanged(const std::string& text)
{
    const Verdict verdict = _feedback(text);
    if (ConfirmButton()) ConfirmButton()->SetInteractable(verdict.ok);
    if (verdict.text == _currentFeedback) return;
    _currentFeedback = verdict.text;
    _feedbackText->SetText(Translate(verdict.text));
}

void LiveFeedbackInputModal::ConfirmPressed()
{
    if (_feedback(Field()->Text()).ok) InputDialog::ConfirmPressed();
}
