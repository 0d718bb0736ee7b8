#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ui/collectibles/SummonResultsScreenController.h"

namespace collectibles
{
static Task<> SummonFake(std::string heroId)
{
    gamemsg::RewardT reward;
    reward.Id = heroId;
    reward.RewardType = gamemsg::RewardType::Hero;
    reward.Amount = 1;
    return SummonResultsScreenController::Show("summoning_tome", std::make_shared<const gamemsg::RewardT>(reward));
}

static const DebugCommand summon{"Summon Hero (fake)", "input: 'hero_id'", &SummonFake};
} // namespace collectibles
