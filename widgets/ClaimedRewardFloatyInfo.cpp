#include "widgets/ClaimedRewardFloatyInfo.h"
#include "engine/ui/Image.h"
#include "toolkit/ui/ZorvikText.h"

REFLECT(ClaimedRewardFloatyInfo, engine::Component, Field(_icon), Field(_amountText), Field(_titleText),
        Field(_descText))

void ClaimedRewardFloatyInfo::SetData(const LootReward&, bool, bool) {}
