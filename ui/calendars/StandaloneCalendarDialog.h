#pragma once
// The dialogs for the first two calendars of a new player: a three-day welcome, and the first week.
#include "ui/calendars/CalendarDialog.h"
#include "widgets/Navigation.h"

namespace calendars
{
class StreakCalendarViewModel;

class StandaloneCalendarDialog : public CalendarDialog
{
    REFLECTED(StandaloneCalendarDialog)
  public:
    enum class StandaloneType
    {
        ThreeDay,
        SevenDay
    };

    static Task<> Show(StandaloneType type);
    // Ends when the dialog has closed; returns false if it never opened. With `checkConditions`, it only opens if the
    // calendar is unlocked and wasn't seen today.
    static Task<bool> CheckAndShowAsync(StandaloneType type, bool checkConditions);
    static bool ShowRedDot(StandaloneType type);

    Task<> WillBeginScreen(Any userData) override;

  protected:
    CalendarDays Claimable() const override;
    void OnRewardsShown() override { PopDialog(true).Forget(); }
    std::string SeenKey() const override;
    TutorialEvents::BasicWaitEventType EndEvent() const override;

  private:
    StandaloneType _curType{};
    Ref<StreakCalendarViewModel> _calendarViewModel;
};
} // namespace calendars
