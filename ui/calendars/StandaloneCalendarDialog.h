#pragma once
// The calendars that a new player meets first have a dialog each: three days to welcome him, and his first week.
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
    // Ends when the dialog has gone: whether it came. Conditions: the calendar is unlocked, and wasn't seen today.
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
