#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/Words.h"
#include "login/NftService.h"
#include "net/ServerCommunicator.h"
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

static Task<DebugResult> AwardTome(std::string tomeId)
{
    if (Split(tomeId, " ").empty()) tomeId = "legendary_tome";
    const auto reply = co_await ServicesManager::Get<net::ServerCommunicator>()->DebugAwardNftTome(tomeId);
    if (!reply->Success) co_return DebugResult{false, "failed to award nft tome '" + tomeId + "'"};
    co_return DebugResult{true, "You will receive the tome when the transaction completes."};
}

// Not those of the tutorials.
static Task<DebugResult> AddRandomTomes(std::optional<int> count)
{
    PcgRandom random;
    std::vector<std::string> ids;
    for (const std::string_view id : AllRows<SO_TomeData>()->GetKeys())
        if (!id.starts_with("meta_tutorial_")) ids.emplace_back(id);
    for (int i = 0; i < count.value_or(1) && !ids.empty(); i++)
        co_await ServicesManager::Get<net::ServerCommunicator>()->DebugAwardNftTome(
            ids[static_cast<std::size_t>(random.Next(static_cast<int>(ids.size())))]);
    co_return DebugResult{};
}

static Task<DebugResult> RevealNextTome()
{
    auto* nfts = ServicesManager::Get<login::NftService>();
    const auto tomes = nfts->GetAllTomes();
    if (tomes.empty()) co_return DebugResult{false, "you have no tomes to reveal"};
    const std::string id = tomes.front().id;
    const bool isDone = co_await nfts->RevealNft(id);
    co_return DebugResult{isDone,
                          isDone ? "nft '" + id + "', has been revealed'." : "failed to reveal nft '" + id + "'"};
}

static const DebugCommand commands[] = {
    {"Summon Hero (fake)", "input: 'hero_id'", &SummonFake},
    {"Nft - Award Tome", "input: 'tome_id' ex: legendary_tome, which is the default", &AwardTome},
    {"Add random tomes to inventory.",
     "Adds random tomes to the inventory. If no quantity is provided, only 1 tome will be added.", &AddRandomTomes},
    {"Nft - Reveal Next Tome", "", &RevealNextTome}};
} // namespace collectibles
