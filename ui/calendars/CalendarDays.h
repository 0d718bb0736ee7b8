#pragma once
// One day of a login calendar: a cell that is claimed by a tap ("cell-calendar_day"), or a large panel with a button
// ("panel-calendar_day"). A claimed day gets a stamp.
//
//     { "type": "ListBinding", "Property": "Days", "Template": "cell-calendar_day" }
#include "engine/ui/Command.h"
#include "toolkit/ui/UIView.h"
#include "ui/calendars/CalendarModel.h"

class ZorvikButton;
class ZorvikText;

namespace engine
{
class Animator;
class Image;
class Material;
} // namespace engine

namespace calendars
{
class BasicCalendarDayViewModel : public ViewModel
{
    REFLECTED(BasicCalendarDayViewModel)
  public:
    void SetModel(const Any& day) override; // takes a CalendarDay

    engine::Signal<> refreshed, claimed;

    void OnCreated() override;

    PROPERTY(std::string, Day)
    PROPERTY(std::shared_ptr<RewardModel>, MainRewardForToday)
    PROPERTY(bool, IsClaimable)
    PROPERTY(bool, IsClaimed)
    PROPERTY(bool, IsFinalReward)
    PROPERTY(bool, Selected)                                          // while its tooltip is shown
    PROPERTY(std::shared_ptr<engine::Command>, TapCommand)            // claims the day, or else shows its tooltip
    PROPERTY(std::shared_ptr<engine::Command>, CollectRewardsCommand) // enabled while the day is claimable

  protected:
    virtual void Refresh(const CalendarDayModel& day);

  private:
    Task<> OnTap();
    Task<> ShowSelected();
    Task<> OnCollectRewards();

    CalendarDay _day;
};

class BasicCalendarDayView : public UIView<BasicCalendarDayViewModel>
{
    REFLECTED(BasicCalendarDayView)
  protected:
    void OnInitialize() override;

  private:
    void StartRewardClaimedSequence();

    Ref<engine::Animator> _rewardClaimedStateAnimator;
};

class ThreeDayCalendarDayViewModel : public BasicCalendarDayViewModel
{
    REFLECTED(ThreeDayCalendarDayViewModel)
  public:
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Banner)
    PROPERTY(std::string, Amount)                  // empty for a single item
    LIST_PROPERTY(heroes::HeroSkillRecord, Skills) // if the reward is a hero

  protected:
    void Refresh(const CalendarDayModel& day) override;
};

// The large panel of a day, which turns grey once the day is claimed.
class ThreeDayCalendarDayView : public UIView<ThreeDayCalendarDayViewModel>
{
    REFLECTED(ThreeDayCalendarDayView)
  protected:
    void OnInitialize() override;

  private:
    void Show();

    Ref<ZorvikText> _rewardTitle;
    Ref<engine::Image> _rewardBanner;
    Ref<ZorvikButton> _claimRewardButton;
    engine::Share<engine::Material> _colorMaterial, _grayscaleMaterial;
    std::string _normalTitleTheme = "text-title-hero-screens", _bwTitleTheme = "text-title-hero-screens_bw";
};
} // namespace calendars
