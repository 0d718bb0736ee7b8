#pragma once
// The terms, which the player has to accept before he plays, and the policy behind them.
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
        bool tos1 = false, tos2 = false;    // boxes that he has ticked already
        std::shared_ptr<bool> accepted = std::make_shared<bool>(false);
    };

    static Task<bool> Ask(InitData data);

    Task<> OnBeginScreen(Any userData) override;
    void OnTosChanged(bool on); // of the first box
    void OnOtherTosChanged(bool on);

  private:
    Task<> WaitForConfirmation(Ref<ErrorableCheckboxConfirmWidget> widget, std::shared_ptr<bool> accepted);

    std::vector<Ref<ErrorableCheckboxConfirmWidget>> _widgets;
    Ref<engine::Toggle> _tosToggle1, _tosToggle2;
    Ref<ZorvikUndeadButton> _guestUndead, _gpgUndead;
    Ref<ZorvikText> _titleText, _updateDescriptionText;
};

// One long text above everything else.
class PrivacyPolicyDialog : public ScreenDialogController
{
    REFLECTED(PrivacyPolicyDialog)
  public:
    static void Show(std::string body, Delegate<void()> onDone = {}); // the body's key

    Task<> OnBeginScreen(Any userData) override;

  private:
    struct InitData;

    Task<> Close();

    Ref<ZorvikText> _body;
    Delegate<void()> _onDone;
};
} // namespace login
