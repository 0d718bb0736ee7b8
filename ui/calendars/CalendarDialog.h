#pragma once
// Base class of all dialogs with login calendars. It claims rewards one request at a time, and shows them afterwards; a
// button only waits for the reply. When the player closes the dialog, it claims the remaining rewards.
#include "toolkit/screens/ScreenController.h"
#include "ui/calendars/CalendarModel.h"

namespace TutorialEvents
{
enum class BasicWaitEventType;
}

namespace calendars
{
class CalendarDialog : public ScreenDialogController
{
    REFLECTED(CalendarDialog)
  public:
    Task<> Claim(CalendarDays days); // ends when the server has replied; the rewards are shown after that

    Task<> DialogDidCancel() override;
    void EndScreen() override;
    void OnCreated() override;

  protected:
    virtual CalendarDays Claimable() const = 0; // the claimable days of all calendars in the dialog
    virtual void OnRewardsShown() = 0;
    virtual std::string SeenKey() const = 0;
    virtual TutorialEvents::BasicWaitEventType EndEvent() const = 0;

    // Opens the dialog and waits until it has closed. Returns false if it never opened.
    static Task<bool> ShowUntilGone(std::string address, Any userData = {});

  private:
    Task<> ClaimAndShow(CalendarDays days);
    Task<> Show(LootRewards rewards);

    Ref<engine::SceneObject> _blocker; // blocks touches while the last rewards are shown
    Task<> _claim = DoneTask(), _heroReveal = DoneTask();
    bool _isClosing = false;
};
} // namespace calendars
