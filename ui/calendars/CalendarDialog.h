#pragma once
// What all dialogs with login calendars have in common. Rewards are claimed one request at a time, and shown
// afterwards: a button awaits the reply only. A player who closes the dialog gets what is left.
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
    Task<> Claim(CalendarDays days); // ends with the reply; the rewards are shown after that

    Task<> DialogDidCancel() override;
    void EndScreen() override;
    void OnCreated() override;

  protected:
    virtual CalendarDays Claimable() const = 0; // of all calendars in the dialog
    virtual void OnRewardsShown() = 0;
    virtual std::string SeenKey() const = 0;
    virtual TutorialEvents::BasicWaitEventType EndEvent() const = 0;

    // Ends when the dialog has gone: whether it ever came.
    static Task<bool> ShowUntilGone(std::string address, Any userData = {});

  private:
    Task<> ClaimAndShow(CalendarDays days);
    Task<> Show(LootRewards rewards);

    Ref<engine::SceneObject> _blocker; // while the last rewards are shown
    Task<> _claim = DoneTask(), _heroReveal = DoneTask();
    bool _isClosing = false;
};
} // namespace calendars
