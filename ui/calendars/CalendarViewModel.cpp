#include "ui/calendars/CalendarViewModel.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "services/account/AccountEvents.h"
#include "services/calendars/CalendarReward.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "ui/calendars/CalendarDialog.h"
#include "widgets/Rewards.h"

using engine::Command;

namespace calendars
{
REFLECT(CalendarViewModelBase, ViewModel, Prop(Title), Prop(Desc), Prop(BannerSpriteAddress), Read(Days),
        Prop(FinalDay), Prop(FinalReward), Prop(HeroTitle), Prop(HeroRole), Prop(HeroAsc), Read(Skills),
        Prop(HasRewardToClaim), Prop(NextDayTime), Prop(ShowRemainingCalendarTime), Prop(CalendarEndTime),
        Prop(CollectRewardsCommand))
REFLECT(CumulativeCalendarViewModel, CalendarViewModelBase)

void CalendarViewModelBase::OnCreated()
{
    SetCollectRewardsCommand(
        Command::To<&CalendarViewModelBase::OnCollectRewards, &CalendarViewModelBase::CanCollectRewards>(this));
    CalendarRecordsUpdated::RegisterListener<&CalendarViewModelBase::OnRecordsUpdated>(this);
}

void CalendarViewModelBase::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* given = model.Get<Calendar>();
    const auto* row = given && *given ? CalendarReward::GetCalendarData((*given)->Id) : nullptr;
    if (!row) return;
    const Calendar before = std::exchange(_calendar, *given);
    const CalendarDays& days = _calendar->Days;
    SetTitle(Translate(row->TitleStringId.Str()));
    SetDesc(Translate(row->DescStringId.Str()));
    SetBannerSpriteAddress(row->BannerImageAddress.Str());
    SetFinalDay(days.empty() ? nullptr : days.back());
    SetFinalReward(days.empty() ? nullptr : days.back()->Reward);
    if (!before || before->Id != _calendar->Id) ShowFinalHero();
    SetHasRewardToClaim(!_calendar->Claimable().empty());
    const DateTime now = TimeService::UTCNow();
    SetNextDayTime(now.Date() + TimeSpan::FromDays(1));
    const TimeSpan left =
        TimeSpanHelper::GetRemainingActiveTimeSpan(TimeSpanHelper::GetTimespanData(row->TimespanId.Str()));
    SetShowRemainingCalendarTime(TimeSpanHelper::HasEnd(left));
    SetCalendarEndTime(now + left);
    Days()->Assign(days);
    CollectRewardsCommand()->NotifyCanExecuteChanged();
    const bool hasNews = UpdateCalendarModelInternal();
    if (hasNews || !before || before->Id != _calendar->Id) ShowView.Fire();
}

void CalendarViewModelBase::ShowFinalHero()
{
    const RewardModel* reward = FinalReward().get();
    const bool isHero = reward && reward->Type == LootReward::LootType::Hero;
    const auto* hero = isHero ? Hero::GetHeroData(reward->Id) : nullptr;
    Skills()->Assign(SkillsOf(reward));
    SetHeroTitle(hero ? "<sprite name=" + ToLower(ToText(hero->Element)) + "> " + Hero::GetName(hero) : "");
    SetHeroRole(hero ? Hero::GetRoleString(hero->Role) + " - " + Hero::GetSubRoleString(hero->SubRole) : "");
    SetHeroAsc(hero ? Hero::BuildStarsString(hero->NatStar, 0, true) : "");
}

// Called after each claim, and on each new day.
void CalendarViewModelBase::OnRecordsUpdated(const std::vector<std::string>&)
{
    if (_calendar) SetModel(CalendarModel::Make(_calendar->Id));
}

Task<> CalendarViewModelBase::Claim(CalendarDays days)
{
    auto* dialog = Host()->GetInParents<CalendarDialog>();
    return dialog ? dialog->Claim(std::move(days)) : DoneTask();
}

Task<> CalendarViewModelBase::OnCollectRewards()
{
    return Claim(_calendar->Claimable());
}
} // namespace calendars
