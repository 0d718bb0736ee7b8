#pragma once
// A dialog that hands the player's answer to its caller, who decides when to close it: it may stay open while he buys
// something, or refuses the answer. Until his task has ended, it takes no other one. See ConfirmationDialog.
#include "toolkit/screens/ScreenController.h"
#include <functional>

class ThemedZorvikTextButton;

class AnsweringDialog : public ScreenDialogController
{
    REFLECTED(AnsweringDialog)
  public:
    Task<> DialogDidCancel() override;

  protected:
    using Answer = std::function<Task<>(Ref<ScreenDialogController>)>; // empty if nobody asks: then it just closes

    void Give(Answer answer);
    virtual Answer AnswerOfCancel() = 0; // when it is left without one

    // Of a button that may be missing.
    static void SetCaption(ThemedZorvikTextButton* button, bool isShown, const std::string& text,
                           const char* keyWithoutText, bool localize);

  private:
    Task<> Run(Answer answer);

    bool _isAnswering = false;
};
