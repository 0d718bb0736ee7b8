#pragma once
// A calendar that requires consecutive days. The first time it is shown each day, it animates how the streak has grown
// or was broken.
#include "toolkit/ui/UIView.h"
#include "ui/calendars/CalendarViewModel.h"

class ZorvikText;

namespace engine
{
class Animator;
class Slider;
class Template;
} // namespace engine

namespace calendars
{
struct CalendarProgressModel
{
    float PreviousProgress = 0, CurrentProgress = 0; // of the bar: 0 on the first day, 1 on the last
    bool StreakBroken = false;

    static CalendarProgressModel Of(int previousDays, int days, int maxDays, bool wasAway);
};

class StreakCalendarViewModel : public CalendarViewModelBase
{
    REFLECTED(StreakCalendarViewModel)
  public:
    const CalendarProgressModel& StreakProgress() const { return _streakProgress; }

    PROPERTY(int, DaysInStreak)
    PROPERTY(int, PrevDaysInStreak)

  protected:
    bool UpdateCalendarModelInternal() override;

  private:
    CalendarProgressModel _streakProgress;
};

class StreakCalendarView : public UIView<StreakCalendarViewModel>
{
    REFLECTED(StreakCalendarView)
  public:
    void ShowView();

  protected:
    void OnInitialize() override;

  private:
    Task<> ShowStreak(CalendarProgressModel progress, int previousDays, int days);
    Task<> ShowStreakBroken();
    Task<> AnimateProgressBar(float start, float end, int previousDays, int days);
    void AnimateDayNode(int index, bool isStreakBroken);
    void ShowFinalState(float progress, int days);
    void UpdateStreakText(int days);

    Ref<ZorvikText> _streakText;
    Ref<engine::Slider> _progressBar;
    float _progressBarAnimationDuration = 1; // seconds
    std::vector<Ref<engine::Animator>> _progressBarDayNodes;
    Ref<engine::SceneObject> _floatyParent;
    engine::Share<engine::Template> _streakBrokenFloatyTemplate;
    Task<> _streakSequence = DoneTask();
};
} // namespace calendars
