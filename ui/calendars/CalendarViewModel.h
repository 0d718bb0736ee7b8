#pragma once
// The page of one login calendar: its days, when the next one opens, and the final reward.
//
//     { "type": "CumulativeCalendarViewModel" }       counts the days with a login; gaps are allowed
//     { "type": "StreakCalendarViewModel" }           requires consecutive days: StreakCalendar.h
//
// The page is part of a CalendarDialog, which claims its rewards.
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
    void SetModel(const Any& calendar) override; // takes a Calendar
    const Calendar& Shown() const { return _calendar; }
    Task<> Claim(CalendarDays days);

    engine::Signal<> ShowView; // fired when another calendar is shown, or UpdateCalendarModelInternal returns true

    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Desc)
    PROPERTY(std::string, BannerSpriteAddress)
    LIST_PROPERTY(CalendarDay, Days)
    PROPERTY(CalendarDay, FinalDay)
    PROPERTY(std::shared_ptr<RewardModel>, FinalReward)
    PROPERTY(std::string, HeroTitle) // if the final reward is a hero
    PROPERTY(std::string, HeroRole)
    PROPERTY(std::string, HeroAsc) // the hero's stars
    LIST_PROPERTY(heroes::HeroSkillRecord, Skills)
    PROPERTY(bool, HasRewardToClaim)
    PROPERTY(DateTime, NextDayTime)
    PROPERTY(bool, ShowRemainingCalendarTime)
    PROPERTY(DateTime, CalendarEndTime)
    PROPERTY(std::shared_ptr<engine::Command>, CollectRewardsCommand)

  protected:
    virtual bool UpdateCalendarModelInternal() { return false; } // returns whether to fire ShowView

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
