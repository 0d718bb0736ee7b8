#include "widgets/ClaimedRewardFloatyInfo.h"
#include "engine/ui/Image.h"
#include "services/rewards/LootReward.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Rewards.h"

using namespace engine;

REFLECT(ClaimedRewardFloatyInfo, Component, Field(_icon), Field(_amountText), Field(_titleText), Field(_descText))

void ClaimedRewardFloatyInfo::SetData(const LootReward& reward, bool showAmount, bool showDescription)
{
    const auto shown = RewardModel::FromLootReward(reward);
    if (shown)
    {
        _titleText->SetText(Translate(shown->Name));
        if (_descText) _descText->SetText(Translate(shown->TooltipLocKey));
        ShowIcon(shown->IconKey).Forget();
    }
    const std::string amount = Currency::PrettifyQuantity(reward.Amount, true);
    _amountText->SetText(showAmount ? Translate("reward_item_amount", amount) : "");
    if (_descText) _descText->Host()->SetActive(showDescription);
}

Task<> ClaimedRewardFloatyInfo::ShowIcon(std::string address)
{
    const auto turn = _fillings.Next();
    const auto sprite = co_await LoadForWidget<Sprite>(Host(), address, "ui_menus");
    if (sprite && turn.IsLatest()) _icon->SetSprite(sprite);
}
