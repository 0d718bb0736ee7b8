#include "ui/calendars/CalendarDays.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Material.h"
#include "engine/input/Input.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Image.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/calendars/CalendarViewModel.h"
#include "widgets/Rewards.h"
#include "widgets/TooltipManager.h"

using engine::Command;

namespace calendars
{
REFLECT(BasicCalendarDayViewModel, ViewModel, Prop(Day), Prop(MainRewardForToday), Prop(IsClaimable), Prop(IsClaimed),
        Prop(IsFinalReward), Prop(Selected), Prop(TapCommand), Prop(CollectRewardsCommand))
REFLECT(BasicCalendarDayView, UIViewBase, Field(_rewardClaimedStateAnimator))
REFLECT(ThreeDayCalendarDayViewModel, BasicCalendarDayViewModel, Prop(Title), Prop(Description), Prop(Banner),
        Prop(Amount), Read(Skills))
REFLECT(ThreeDayCalendarDayView, UIViewBase, Field(_rewardTitle), Field(_rewardBanner), Field(_claimRewardButton),
        Field(_colorMaterial), Field(_grayscaleMaterial), Field(_normalTitleTheme), Field(_bwTitleTheme))

void BasicCalendarDayViewModel::OnCreated()
{
    SetTapCommand(Command::To<&BasicCalendarDayViewModel::OnTap>(this));
    SetCollectRewardsCommand(
        Command::To<&BasicCalendarDayViewModel::OnCollectRewards, &BasicCalendarDayViewModel::IsClaimable>(this));
}

void BasicCalendarDayViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* given = model.Get<CalendarDay>();
    if (!given || !*given) return;
    const CalendarDay before = std::exchange(_day, *given);
    SetDay(Translate("calendar_day", _day->Day));
    SetMainRewardForToday(_day->Reward);
    SetIsClaimable(_day->State == CalendarDayState::Claimable);
    SetIsClaimed(_day->State == CalendarDayState::Claimed);
    SetIsFinalReward(_day->IsFinalDayOfCalendar);
    CollectRewardsCommand()->NotifyCanExecuteChanged();
    Refresh(*_day);
    refreshed.Fire();
    const bool isSame = before && before->CalendarId == _day->CalendarId && before->Day == _day->Day;
    if (isSame && before->State == CalendarDayState::Claimable && IsClaimed()) claimed.Fire();
}

void BasicCalendarDayViewModel::Refresh(const CalendarDayModel&) {}

Task<> BasicCalendarDayViewModel::OnTap()
{
    if (IsClaimable()) return OnCollectRewards();
    if (!Selected() && _day && _day->Reward) ShowSelected().Forget();
    return DoneTask();
}

// Shows the day's tooltip, which the next tap closes. The day stays selected until that tap has ended, so that a second
// tap on it only closes the tooltip.
Task<> BasicCalendarDayViewModel::ShowSelected()
{

    The<TooltipManager>().ShowGenericTooltip(Host(), _day->Reward->Name, Translate(_day->RewardsDescription));
    SetSelected(true);
    const auto& input = engine::Engine::Current()->Part<engine::Input>();
    do co_await NextFrame();
    while (The<TooltipManager>().CurrentTarget() == Host() || input.IsButtonHeld(0) ||
           ZorvikButton::IsPerformingAction());
    SetSelected(false);
}

Task<> BasicCalendarDayViewModel::OnCollectRewards()
{
    auto* calendar = Host()->GetInParents<CalendarViewModelBase>();
    return calendar && IsClaimable() ? calendar->Claim({_day}) : DoneTask();
}

void BasicCalendarDayView::OnInitialize()
{
    if (auto* day = BindingContext()) day->claimed.Add<&BasicCalendarDayView::StartRewardClaimedSequence>(this);
}

void BasicCalendarDayView::StartRewardClaimedSequence()
{
    PlayAndWaitForAnimation(_rewardClaimedStateAnimator, "claimed_state_fadein").Forget();
}

// --- the large panel

void ThreeDayCalendarDayViewModel::Refresh(const CalendarDayModel& day)
{
    SetTitle(day.Reward ? day.Reward->Name : "");
    SetDescription(day.RewardsDescription.empty() ? "" : Translate(day.RewardsDescription));
    Skills()->Assign(SkillsOf(day.Reward.get()));
    SetBanner(day.Reward ? "atlas-calendar[calendar_banner_" + day.Reward->Id + "]" : "");
    SetAmount(day.Reward && day.Reward->Amount > 1 ? RewardLook::AmountText(day.Reward->Amount) : "");
}

void ThreeDayCalendarDayView::OnInitialize()
{
    if (auto* day = BindingContext()) day->refreshed.Add<&ThreeDayCalendarDayView::Show>(this);
    Show();
}

void ThreeDayCalendarDayView::Show()
{
    const ThreeDayCalendarDayViewModel* day = BindingContext();
    if (!day) return;
    _rewardTitle->SetTheme(day->IsClaimed() ? _bwTitleTheme : _normalTitleTheme);
    _rewardBanner->SetMaterial(day->IsClaimed() ? _grayscaleMaterial : _colorMaterial);
    auto* tag = _claimRewardButton ? _claimRewardButton->Host()->Get<TaggedButton>() : nullptr;
    if (tag) tag->SetAdditionalTagInfo(day->IsClaimable() ? "claimable" : "");
}
} // namespace calendars
