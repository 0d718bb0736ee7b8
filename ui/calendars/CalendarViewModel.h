#pragma once
// The page of one login calendar: its days, when the next one comes, and what waits at its end.
//
//     { "type": "CumulativeCalendarViewModel" }       days open one after the other, whenever the player comes
//     { "type": "StreakCalendarViewModel" }           on consecutive days: StreakCalendar.h
//
// The page lies on a CalendarDialog, which claims for it.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/calendars/CalendarModel.h"

namespace calendars
{
class CalendarViewModelBase : public ViewModel
{
    REFLECTED(CalendarViewModelBase)
  public:
    void SetModel(const Any& calendar) override; // a Calendar
    const Calendar& Shown() const { return _calendar; }
    Task<> Claim(CalendarDays days);

    engine::Signal<> ShowView; // another calendar, or news of this one

    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Desc)
    PROPERTY(std::string, BannerSpriteAddress)
    LIST_PROPERTY(CalendarDay, Days)
    PROPERTY(CalendarDay, FinalDay)
    PROPERTY(std::shared_ptr<RewardModel>, FinalReward)
    PROPERTY(std::string, HeroTitle) // where a hero waits at the end
    PROPERTY(std::string, HeroRole)
    PROPERTY(std::string, HeroAsc) // the hero's stars
    LIST_PROPERTY(heroes::HeroSkillRecord, Skills)
    PROPERTY(bool, HasRewardToClaim)
    PROPERTY(DateTime, NextDayTime)
    PROPERTY(bool, ShowRemainingCalendarTime)
    PROPERTY(DateTime, CalendarEndTime)
    PROPERTY(std::shared_ptr<engine::Command>, CollectRewardsCommand)

  protected:
    virtual bool UpdateCalendarModelInternal() { return false; } // whether there is news

  private:
    void ShowFinalHero();
    void OnRecordsUpdated(const std::vector<std::string>& calendarIds);
    Task<> OnCollectRewards();
    bool CanCollectRewards() const { return HasRewardToClaim(); }

    Calendar _calendar;
};

class CumulativeCalendarViewModel : public CalendarViewModelBase
{
    REFLECTED(CumulativeCalendarViewModel)
};
} // namespace calendars
