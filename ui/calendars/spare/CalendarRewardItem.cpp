#include "ui/calendars/spare/CalendarRewardItem.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/Rewards.h"

using RewardState = CalendarReward::RewardState;

namespace calendars
{
REFLECT(CalendarDayProgressNode, engine::Component, Field(_onIcon), Field(_offIcon), Field(_claimedIcon),
        Field(_regressIcon), Field(_dayText), Field(_currDayText))
REFLECT(CalendarRewardStateNode, engine::Component, Field(RewardState), Field(ItemImage), Field(AmountText),
        Field(DayText), Field(tooltip), Field(tooltipName), Field(tooltipDescription))
REFLECT(CalendarRewardItem, engine::Component, Method(OnClick), Field(_baseParent), Field(_claimableScaleFactor),
        Field(_claimableGlow), Field(_itemBackground), Field(_itemImage), Field(_itemFrame), Field(_itemMask),
        Field(_itemAmountGradient), Field(_checkmark), Field(_itemAmountText), Field(_dayText),
        Field(_calendarDayTextFormat), Field(_rewardAmountTextFormat))

static bool IsClaimed(RewardState state)
{
    return state == RewardState::PastClaimed || state == RewardState::FutureClaimed;
}

void CalendarDayProgressNode::SetState(RewardState state, const std::string& dayText, bool currentDay, bool regress)
{
    const bool isOn = state == RewardState::Claimable || state == RewardState::PastClaimed;
    SetShown(_onIcon, isOn);
    SetShown(_offIcon, !isOn);
    SetShown(_claimedIcon, IsClaimed(state));
    SetShown(_regressIcon, regress);
    for (const auto& text : {_dayText, _currDayText})
        if (text) text->SetText(dayText);
    SetShown(_dayText, !currentDay);
    SetShown(_currDayText, currentDay);
}

void CalendarRewardItem::Init(const data::CalendarRewardsDataT& rewardsData, RewardState state, Selected clickAction,
                              CalendarDayProgressNode* node, int rewardProgress)
{
    _rewardsData = &rewardsData;
    _onSelectedAction = std::move(clickAction);
    SetRewardState(state);
    SetRewardItem();
    if (_dayText) _dayText->SetText(DayText(state));
    _tooltipDescription = Translate(rewardsData.RewardDesc.Str());
    const int day = rewardsData.Day;
    if (node) node->SetState(state, std::to_string(day), day == rewardProgress, rewardProgress < day);
}

Task<> CalendarRewardItem::Load(Ref<engine::Image> image, std::string address)
{
    const auto sprite = image ? co_await LoadToGroup<engine::Sprite>(std::move(address), "ui_menus") : nullptr;
    if (sprite && image) image->SetSprite(sprite);
}

Task<> CalendarRewardItem::LoadHeroMask()
{
    co_await Load(_itemMask, "atlas-dialogs[CalendarPortraitMask]");
    SetShown(_itemMask, true);
    if (_itemMask && _itemImage) _itemImage->SetMaterial(nullptr);
}

void CalendarRewardItem::SetRewardState(RewardState state)
{
    const bool isClaimable = state == RewardState::Claimable;
    SetShown(_claimableGlow, isClaimable);
    SetShown(_checkmark, IsClaimed(state));
    if (_baseParent) _baseParent->SetLocalScale(Vec3{1, 1, 1} * (isClaimable ? _claimableScaleFactor : 1.0f));
    if (isClaimable) Load(_itemBackground, "atlas-dialogs[reward_claim_bg]").Forget();
    if (!IsClaimed(state)) return;
    Load(_itemFrame, "atlas-dialogs[hero_frame_empty]").Forget();
    Load(_itemBackground, "atlas-dialogs[level_select_bg_off]").Forget();
}

void CalendarRewardItem::SetRewardItem()
{
    const auto reward = Parsing::ParseLootRewardsFromString(_rewardsData->RewardItems.Str());
    const auto model = reward ? RewardModel::FromLootReward(*reward) : std::make_shared<RewardModel>();
    const bool isHero = model->Type == LootReward::LootType::Hero;
    const bool hasAmount = model->Amount > 0 && !isHero;
    _tooltipName = model->Name;
    if (!model->IconKey.empty()) Load(_itemImage, model->IconKey).Forget();
    if (isHero) Load(_itemFrame, "atlas-dialogs[CalendarPortrait]").Forget();
    if (isHero) LoadHeroMask().Forget();
    SetShown(_itemAmountGradient, hasAmount);
    if (_itemAmountText)
        _itemAmountText->SetText(
            hasAmount ? Translate(_rewardAmountTextFormat, Currency::PrettifyQuantity(model->Amount, true)) : "");
}

std::string CalendarRewardItem::DayText(RewardState state) const
{
    if (state == RewardState::PastClaimed) return Translate("reward_obtained");
    if (state == RewardState::Claimable) return Translate("reward_claim");
    return Translate(_calendarDayTextFormat, _rewardsData->Day);
}

void CalendarRewardItem::OnClick()
{
    _onSelectedAction(*_rewardsData);
}

void CalendarRewardItem::ActivateTooltip(bool enabled)
{
    if (enabled) TriggerTooltip();
}

void CalendarRewardItem::TriggerTooltip()
{
    if (_baseParent) The<TooltipManager>().ShowGenericTooltip(_baseParent.Get(), _tooltipName, _tooltipDescription);
}
} // namespace calendars
