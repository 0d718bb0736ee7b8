#include "ui/calendars/StreakCalendar.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Controls.h"
#include "services/account/AccountService.h"
#include "services/calendars/CalendarReward.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/FloatyText.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace calendars
{
REFLECT(StreakCalendarViewModel, CalendarViewModelBase, Prop(DaysInStreak), Prop(PrevDaysInStreak))
REFLECT(StreakCalendarView, UIViewBase, Field(_streakText), Field(_progressBar), Field(_progressBarAnimationDuration),
        Field(_progressBarDayNodes), Field(_floatyParent), Field(_streakBrokenFloatyTemplate))

CalendarProgressModel CalendarProgressModel::Of(int previousDays, int days, int maxDays, bool wasAway)
{
    const auto place = [maxDays](int day) {
        return maxDays < 2 ? 1.0f
                           : std::clamp(static_cast<float>(day - 1) / static_cast<float>(maxDays - 1), 0.0f, 1.0f);
    };
    const bool beganAgain = previousDays > 0 && (days < previousDays || days == 1); // they are equal for a full streak
    return {place(previousDays), place(days), wasAway && beganAgain};
}

bool StreakCalendarViewModel::UpdateCalendarModelInternal()
{
    const auto& account = The<AccountService>();
    const auto record = account.GetCalendarRewardData(Shown()->Id);
    if (!record) return false;
    const bool hasChanged = SetDaysInStreak(record->progressCount);
    SetPrevDaysInStreak(record->prevProgressCount);
    const bool wasAway = TimeService::UTCNow().Date() - account.GetLastCalLoginTime() > TimeSpan::FromDays(1) &&
                         !CalendarReward::IsTimespanCalendarThatOpenedToday(Shown()->Id);
    _streakProgress = CalendarProgressModel::Of(PrevDaysInStreak(), DaysInStreak(),
                                                CalendarReward::GetCalendarMaxDays(Shown()->Id), wasAway);
    return hasChanged;
}

// --- how the streak is shown

void StreakCalendarView::OnInitialize()
{
    _streakText->Host()->SetActive(false);
    if (auto* calendar = BindingContext()) calendar->ShowView.Add<&StreakCalendarView::ShowView>(this);
    ShowView();
}

void StreakCalendarView::ShowView()
{
    const StreakCalendarViewModel* calendar = BindingContext();
    if (!calendar || !calendar->Shown()) return;
    StopRoutine(_streakSequence);
    const std::string& key = calendar->Shown()->Id;
    const CalendarProgressModel& progress = calendar->StreakProgress();
    const int days = calendar->DaysInStreak();
    if (LastSeen::WasToday(key))
        ShowFinalState(progress.CurrentProgress, days);
    else
        _streakSequence = StartRoutine(ShowStreak(progress, calendar->PrevDaysInStreak(), days));
    LastSeen::Remember(key);
}

void StreakCalendarView::ShowFinalState(float progress, int days)
{
    _progressBar->SetValueSilently(progress);
    for (int i = 0; i < static_cast<int>(_progressBarDayNodes.size()); i++)
    {
        Animator& node = *_progressBarDayNodes[static_cast<std::size_t>(i)];
        node.Host()->SetActive(i < days);
        if (i < days) node.Play("calendar_node_fill", 1);
    }
    UpdateStreakText(days);
}

Task<> StreakCalendarView::ShowStreak(CalendarProgressModel progress, int previousDays, int days)
{
    ShowFinalState(progress.PreviousProgress, previousDays);
    _streakText->Host()->SetActive(false); // hidden until the animation has ended
    if (progress.StreakBroken) co_await ShowStreakBroken();
    if (progress.PreviousProgress != progress.CurrentProgress)
        co_await AnimateProgressBar(progress.PreviousProgress, progress.CurrentProgress, previousDays, days);
    ShowFinalState(progress.CurrentProgress, days);
}

Task<> StreakCalendarView::ShowStreakBroken()
{
    if (!_streakBrokenFloatyTemplate) co_return;
    SceneObject* parent = _floatyParent ? _floatyParent.Get() : Host();
    const Ref<SceneObject> floaty = Copy(*_streakBrokenFloatyTemplate->Root(), parent);
    auto* text = floaty->Get<FloatyText>();
    if (text)
    {
        text->SetLocalizedText("calendar_streak_broken", 40);
        text->Show(true);
        co_await Delay(text->GetFadeDuration());
    }
    if (floaty) Destroy(floaty.Get());
}

// Moves the bar, and animates the nodes of its days one after the other, at even intervals.
Task<> StreakCalendarView::AnimateProgressBar(float start, float end, int previousDays, int days)
{
    const bool fills = end > start;
    const int count = std::abs(days - previousDays);
    int shown = 0;
    for (float time = 0; time < _progressBarAnimationDuration; time += static_cast<float>(MainLoop::FrameTime()))
    {
        const float share = time / _progressBarAnimationDuration;
        _progressBar->SetValueSilently(start + (end - start) * share);
        for (; shown < static_cast<int>(share * static_cast<float>(count)); shown++)
            AnimateDayNode(fills ? previousDays + shown : previousDays - 1 - shown, !fills);
        co_await NextFrame();
    }
    _progressBar->SetValueSilently(end);
    for (; shown < count; shown++) AnimateDayNode(fills ? previousDays + shown : previousDays - 1 - shown, !fills);
    co_await Delay(0.4f); // lets the last node finish its animation
}

void StreakCalendarView::AnimateDayNode(int index, bool isStreakBroken)
{
    if (index < 0 || index >= static_cast<int>(_progressBarDayNodes.size())) return;
    Animator& node = *_progressBarDayNodes[static_cast<std::size_t>(index)];
    node.Host()->SetActive(true);
    node.Play(isStreakBroken ? "calendar_node_streak_break" : "calendar_node_fill");
}

void StreakCalendarView::UpdateStreakText(int days)
{
    _streakText->SetText(Translate("calendar_streak", days));
    _streakText->Host()->SetActive(days > 0);
}
} // namespace calendars
