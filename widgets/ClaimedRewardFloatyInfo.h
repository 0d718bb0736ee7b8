#pragma once
// One of the rewards that float up: icon, name and amount. If the icon of an earlier reward loads too late, it is
// dropped.
#include "engine/scene/Component.h"

struct LootReward; // services/rewards/LootReward.h
class ZorvikText;

namespace engine
{
class Image;
}

class ClaimedRewardFloatyInfo : public engine::Component
{
    REFLECTED(ClaimedRewardFloatyInfo)
  public:
    void SetData(const LootReward& reward, bool showAmount, bool showDescription);

  private:
    Task<> ShowIcon(std::string address);

    Ref<engine::Image> _icon;
    Ref<ZorvikText> _amountText, _titleText, _descText;
    Turns _fillings;
};
