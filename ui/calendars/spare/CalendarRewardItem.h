#pragma once
// Cells for calendars that are laid out as rows of rewards, filled by code:
//
//     item->Init(row, CalendarReward::CalculateRewardState(record, row), onTap, node, record->progressCount);
#include "services/calendars/CalendarReward.h"
#include "widgets/TooltipManager.h"

namespace engine
{
class Image;
} // namespace engine

namespace calendars
{
// The node below a day, on the line that shows the player's progress.
class CalendarDayProgressNode : public engine::Component
{
    REFLECTED(CalendarDayProgressNode)
  public:
    void SetState(CalendarReward::RewardState state, const std::string& dayText, bool currentDay, bool regress);

  private:
    Ref<engine::Image> _onIcon, _offIcon, _claimedIcon, _regressIcon;
    Ref<ZorvikText> _dayText, _currDayText;
};

// Holds the parts of a day's cell, which its owner fills.
class CalendarRewardStateNode : public engine::Component
{
    REFLECTED(CalendarRewardStateNode)
  public:
    CalendarReward::RewardState RewardState{};
    Ref<engine::Image> ItemImage;
    Ref<ZorvikText> AmountText, DayText;
    Ref<engine::SceneObject> tooltip;
    Ref<ZorvikText> tooltipName, tooltipDescription;
};

class CalendarRewardItem : public engine::Component, public ITooltipable
{
    REFLECTED(CalendarRewardItem)
  public:
    using Selected = Delegate<void(const data::CalendarRewardsDataT&)>;

    void Init(const data::CalendarRewardsDataT& rewardsData, CalendarReward::RewardState state, Selected clickAction,
              CalendarDayProgressNode* node, int rewardProgress);
    void ActivateTooltip(bool enabled);
    void TriggerTooltip() override;
    const data::CalendarRewardsDataT* RewardData() const { return _rewardsData; }

  private:
    void OnClick();
    void SetRewardState(CalendarReward::RewardState state);
    void SetRewardItem();
    std::string DayText(CalendarReward::RewardState state) const;
    static Task<> Load(Ref<engine::Image> image, std::string address);
    Task<> LoadHeroMask();

    Ref<engine::SceneObject> _baseParent;
    float _claimableScaleFactor = 1.2f;
    Ref<engine::Image> _claimableGlow, _itemBackground, _itemImage, _itemFrame, _itemMask, _itemAmountGradient,
        _checkmark;
    Ref<ZorvikText> _itemAmountText, _dayText;
    std::string _calendarDayTextFormat = "calendar_day", _rewardAmountTextFormat = "reward_item_amount";

    const data::CalendarRewardsDataT* _rewardsData = nullptr;
    std::string _tooltipName, _tooltipDescription;
    Selected _onSelectedAction;
};
} // namespace calendars
