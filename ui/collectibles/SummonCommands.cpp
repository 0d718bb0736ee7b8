#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "services/heroes/Hero.h"
#include "ui/collectibles/SummonResultsScreenController.h"

namespace collectibles
{
static Task<std::optional<DebugResult>> SummonFake(std::string heroId)
{
    if (!Hero::GetHeroData(heroId)) co_return DebugResult{false, "Non-existing hero id"};
    gamemsg::RewardT reward;
    reward.Id = heroId;
    reward.RewardType = gamemsg::RewardType::Hero;
    reward.Amount = 1;
    co_await SummonResultsScreenController::Show("summoning_tome", std::make_shared<const gamemsg::RewardT>(reward));
    co_return std::nullopt;
}

static const DebugCommand summon{"Summon Hero (fake)", "input: 'hero_id'", &SummonFake};
} // namespace collectibles
