// Developer commands for rewards and collectibles.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/world/Chance.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/NftService.h"

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

using Ask = gamemsg::Reply<gamemsg::DebugResponseT>;

// Waits before it refreshes, since new collectibles only arrive when their transaction is complete.
static Task<> RefreshLater()
{
    co_await Delay(10);
    The<NftService>().ForceNftRefresh();
}

static Task<DebugResult> Award(Ask ask, std::string success, std::string failure)
{
    const auto reply = co_await ask;
    if (!reply->Success) co_return DebugResult{false, failure};
    RefreshLater().Forget();
    co_return DebugResult{true, success};
}

static Task<DebugResult> AwardTome(std::optional<std::string> id)
{
    const std::string tome = id.value_or("legendary_tome");
    return Award(Server().DebugAwardNftTome(tome), "You will receive the tome when the transaction completes.",
                 "failed to award nft tome '" + tome + "'");
}

static Task<DebugResult> AwardTreasury(std::optional<std::string> id)
{
    const std::string treasury = id.value_or("treasury_sl2_star_01");
    return Award(Server().DebugAwardNftTreasury(treasury),
                 "You will receive the treasury when the transaction completes.",
                 "failed to award nft treasury '" + treasury + "'");
}

static Task<DebugResult> AwardVarno(std::string name)
{
    if (Split(name, " ").empty()) return DoneTask(DebugResult{false, "missing family_element name"});
    return Award(Server().DebugAwardVarno(name), "You will receive the varno(s) when the transaction completes.",
                 "failed to give varnos.");
}

static Task<DebugResult> BurnVarno(std::string id)
{
    return Award(Server().DebugBurnVarno(id), "Varno Burnanated.", "failed to burn varno'" + id + "'");
}

static Task<DebugResult> GiveReward(std::string reward)
{
    return Award(Server().DebugGiveReward(reward), "reward " + reward + " will/has been given.",
                 "failed to give award '" + reward + "'");
}

// Gives random books, except those that tutorials give.
static Task<DebugResult> AddRandomTomes(std::optional<int> count)
{
    const auto* rows = AllRows<SO_TomeData>();
    std::vector<std::string> ids;
    for (const std::string_view id : rows ? rows->GetKeys() : std::vector<std::string_view>())
        if (id != "meta_tutorial_1_currency" && id != "meta_tutorial_2_currency") ids.emplace_back(id);
    if (ids.empty()) co_return DebugResult{false, "there are no tomes"};
    auto& chance = engine::Engine::Current()->Part<engine::Chance>();
    std::vector<Ask> asked;
    for (int i = 0; i < count.value_or(1); i++)
        asked.push_back(Server().DebugAwardNftTome(ids[chance.Between(0, static_cast<int>(ids.size()) - 1)]));
    co_await WhenAll(asked);
    for (const Ask& ask : asked)
        if (!ask.Get()->Success) co_return DebugResult::Of(ask.Get());
    co_return DebugResult();
}

static Task<DebugResult> Reveal(std::string id, const char* what)
{
    if (id.empty()) co_return DebugResult{false, Format("you have no {0} to reveal", what)};
    const bool succeeded = co_await The<NftService>().RevealNft(id);
    co_return DebugResult{succeeded, Format(succeeded ? "nft '{0}', has been revealed'." : "failed to reveal nft '{0}'",
                                            std::string_view(id))};
}

static Task<DebugResult> RevealTome()
{
    const auto tomes = The<NftService>().GetAllTomes();
    return Reveal(tomes.empty() ? "" : tomes.front().id, "tomes");
}

static Task<DebugResult> RevealTreasury()
{
    const auto treasuries = The<NftService>().GetAllTreasuries();
    return Reveal(treasuries.empty() ? "" : treasuries.front().id, "treasuries");
}

static const DebugCommand commands[] = {
    {"Give reward", "enter a reward string just like you would in a csv", &GiveReward},
    {"Nft - burn varno", "input: 'nft id' 24 hexdecimal number of the varno", &BurnVarno},
    {"Nft - Award Treasury", "input: 'treasury_id' ex: treasury_sl2_star_01, which is the default", &AwardTreasury},
    {"Nft - Award Tome", "input: 'tome_id' ex: legendary_tome, which is the default", &AwardTome},
    {"Nft - Award Specific Varno",
     "input: 'family_element' ex: angel_grove_warden_water or 'family' ex: angle_grove_warden will give you all "
     "elements for that family",
     &AwardVarno},
    {"Add random tomes to inventory.",
     "Adds random tomes to the inventory. If no quantity is provided, only 1 tome will be added.", &AddRandomTomes},
    {"Nft - Reveal Treasury", "Reveals the first treasury that you have", &RevealTreasury},
    {"Nft - Reveal Next Tome", "Reveals the first tome that you have", &RevealTome}};
