#pragma once
// A dialog that hands the player's answer to its caller. The caller decides when to close the dialog, which may stay
// open while the player buys something, or because the answer is refused. Until the caller's task has ended, the dialog
// takes no other answer. See ConfirmationDialog.
#include "toolkit/screens/ScreenController.h"
#include <functional>

class ThemedZorvikTextButton;

class AnsweringDialog : public ScreenDialogController
{
    REFLECTED(AnsweringDialog)
  public:
    Task<> DialogDidCancel() override;

  protected:
    using Answer = std::function<Task<>(Ref<ScreenDialogController>)>; // if empty, the dialog just closes

    void Give(Answer answer);
    virtual Answer AnswerOfCancel() = 0; // given when the player closes the dialog without an answer

    // Sets the caption of a button, which may be null.
    static void SetCaption(ThemedZorvikTextButton* button, bool isShown, const std::string& text,
                           const char* keyWithoutText, bool localize);

  private:
    Task<> Run(Answer answer);

    bool _isAnswering = false;
};
