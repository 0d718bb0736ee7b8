#pragma once
// The dialog with the terms, which the player has to accept before playing, and the dialog with the privacy policy.
//
//     if (co_await PlayAsDialog::Ask({.hasPreviouslyAccepted = true})) account->AcceptLatestTermsVersion();
#include "toolkit/screens/ScreenController.h"

class ErrorableCheckboxConfirmWidget;
class ZorvikText;
class ZorvikUndeadButton;

namespace engine
{
class Toggle;
}

namespace login
{
class PlayAsDialog : public ScreenDialogController
{
    REFLECTED(PlayAsDialog)
  public:
    struct InitData
    {
        bool hasPreviouslyAccepted = false; // an earlier version of the terms
        bool gpg = false;                   // the player has signed up with the device's account for games
        bool tos1 = false, tos2 = false;    // boxes that are already ticked
        std::shared_ptr<bool> accepted = std::make_shared<bool>(false);
    };

    static Task<bool> Ask(InitData data);

    Task<> OnBeginScreen(Any userData) override;
    void OnTosChanged(bool on); // called when the first box is ticked or cleared
    void OnOtherTosChanged(bool on);

  private:
    Task<> WaitForConfirmation(Ref<ErrorableCheckboxConfirmWidget> widget, std::shared_ptr<bool> accepted);

    std::vector<Ref<ErrorableCheckboxConfirmWidget>> _widgets;
    Ref<engine::Toggle> _tosToggle1, _tosToggle2;
    Ref<ZorvikUndeadButton> _guestUndead, _gpgUndead;
    Ref<ZorvikText> _titleText, _updateDescriptionText;
};

// Shows one long text above all other dialogs.
class PrivacyPolicyDialog : public ScreenDialogController
{
    REFLECTED(PrivacyPolicyDialog)
  public:
    static void Show(std::string body, Delegate<void()> onDone = {}); // `body` is the key of a text

    Task<> OnBeginScreen(Any userData) override;

  private:
    struct InitData;

    Task<> Close();

    Ref<ZorvikText> _body;
    Delegate<void()> _onDone;
};
} // namespace login
