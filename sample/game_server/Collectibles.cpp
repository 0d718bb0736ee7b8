// The collectible service: heroes, books, treasuries and gear as the player's tokens.
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SampleWorld.h"
#include <array>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
constexpr std::size_t mostOnAPage = 1000;

struct Transaction
{
    std::string collectible;
    DateTime begin;

    bool HasFailed() const { return DateTime::UtcNow() - begin > TimeSpan::FromSeconds(5); }
};

struct Transactions
{
    std::vector<Transaction> all;

    std::string Of(const std::string& collectible) const
    {
        for (std::size_t i = 0; i < all.size(); i++)
            if (all[i].collectible == collectible && !all[i].HasFailed()) return "transaction_" + std::to_string(i);
        return {};
    }
};

// All worn gear, by the hero that wears it.
struct WornGear : std::multimap<std::string, const ById<SamplePlayer::Gear>::value_type*>
{
    explicit WornGear(const SamplePlayer& player)
    {
        for (const auto& entry : player.gear)
            if (const std::string& hero = entry.second.wornBy; !hero.empty()) emplace(hero, &entry);
    }
};

// The platform knows a hero by family and element: "hero_ember" and "mage".
json DescribeHero(SamplePlayer& player, const std::string& id, const gamemsg::HeroSnapshotT& hero, const WornGear& all)
{
    const std::string& row = hero.Id;
    const auto split = row.rfind('_');
    json worn = json::array(), traits = json::array();
    std::vector<KeltoSystems::HeroScore::EquipmentScoreData> gear;
    for (auto [entry, end] = all.equal_range(id); entry != end; ++entry)
    {
        const auto& [pieceId, piece] = *entry->second;
        worn.push_back(pieceId);
        gear.push_back({piece.level, piece.quality, piece.stars, 0,
                        player.gameData.GetItem<SO_Equipment>(piece.type)->SetId.Str()});
    }
    const auto* data = player.gameData.GetItem<SO_HeroData>(row);
    const gamemsg::HeroRandomizationT rolled = hero.Randomization ? *hero.Randomization : gamemsg::HeroRandomizationT();
    json stats = json::array();
    for (const Text& trait : rolled.TraitIds) traits.push_back(trait.Str());
    for (const auto stat : rolled.UpgradeStatTypes) stats.push_back(static_cast<int>(stat));
    return {
        {"family", row.substr(0, split)},
        {"element", row.substr(split + 1)},
        {"role", ToLower(data::EnumNameRole(data->Role))},
        {"level", hero.Level},
        {"ascension", hero.Ascension},
        {"evolution", hero.Evolution},
        {"skill", hero.Skill},
        {"heroScore", KeltoSystems::HeroScore::CalculateVarnoScore(player.gameData, row, hero.Evolution, hero.Level,
                                                                   hero.Ascension, hero.Skill, rolled.TraitIds, gear)},
        {"personality", rolled.PersonalityId.Str()},
        {"traits", traits},
        {"stats", stats},
        {"statsBonusParams", rolled.StatUpgradeBonusParams},
        {"upgradeTable", rolled.StatUpgradeTableId.Str()},
        {"equipment", worn}};
}

// Starts with the main stats of weapon, helmet, armor and boots. No percentage of armor: many heroes hardly have any.
constexpr std::array gearStats = {"PercentAttackDamageIncrease", "CritDamageMult", "PercentMaxHealthIncrease",
                                  "PercentEvasion", "CritChance"};

json DescribeGear(const std::string& id, const SamplePlayer::Gear& piece)
{
    const auto stat = [](std::size_t index) { return gearStats[index % gearStats.size()]; };
    const auto first = static_cast<std::size_t>(piece.slot), other = first + std::stoul(id) % (gearStats.size() - 3);
    const int unlocked = std::min(piece.level / 4, 3);
    json upgrades = json::array(), stored = json::array({{{"id", "equip_xp_currency"}, {"quantity", piece.storedXp}}});
    for (const auto& [currency, amount] : piece.paid) stored.push_back({{"id", currency}, {"quantity", amount}});
    for (int level = 4; level <= piece.level; level += 4) upgrades.push_back(level / 4 % unlocked);
    return {{"slot", static_cast<int>(piece.slot)},
            {"equipmentType", piece.type},
            {"stars", piece.stars},
            {"rarity", data::EnumNameLootQuality(piece.quality)},
            {"primaryStat", stat(first)},
            {"secondaryStats", {stat(other + 1), stat(other + 2), stat(other + 3)}},
            {"level", piece.level},
            {"unlockedStats", unlocked},
            {"upgradedStats", upgrades},
            {"storedCurrency", stored}};
}

struct CollectibleRecords
{
    ById<std::string> treasuries; // the ids of their rows of game data
    std::set<std::string> locked;
};

// Returns the ids of all collectibles, in the order in which the player got them.
std::vector<std::string> IdsOf(SamplePlayer& player)
{
    std::vector<std::string> ids;
    const auto add = [&](const auto& things) {
        for (const auto& thing : things) ids.push_back(thing.first);
    };
    add(player.heroes), add(player.gear), add(player.books), add(player.Of<CollectibleRecords>().treasuries);
    std::ranges::sort(ids, {}, [](const std::string& id) { return std::pair(id.size(), std::string_view(id)); });
    return ids;
}

json Nothing()
{
    return {{"varnos", json::array()},
            {"tomes", json::array()},
            {"equipment", json::array()},
            {"treasuries", json::array()}};
}

void Describe(SamplePlayer& player, const std::string& id, const WornGear& worn, json& lists)
{
    const auto add = [&](const char* list, json thing) {
        thing["id"] = id;
        thing["transactionId"] = player.Of<Transactions>().Of(id);
        thing["locked"] = player.IsLocked(id);
        lists[list].push_back(std::move(thing));
    };
    if (const auto* hero = player.Hero(id)) add("varnos", DescribeHero(player, id, *hero, worn));
    if (const auto piece = player.gear.find(id); piece != player.gear.end())
        add("equipment", DescribeGear(id, piece->second));
    if (const auto book = player.books.find(id); book != player.books.end()) add("tomes", {{"tomeId", book->second}});
    if (const auto treasury = player.Of<CollectibleRecords>().treasuries.find(id);
        treasury != player.Of<CollectibleRecords>().treasuries.end())
        add("treasuries", {{"treasuryId", treasury->second}});
}

// Returns the one question in the list that is the body of each request.
json QuestionOf(const HttpRequest& request)
{
    const json body = BodyOf(request);
    return body.is_array() && body.size() == 1 ? body[0] : json::object();
}

template <json (*Answer)(SamplePlayer&, const json&)>
HttpResponse AnswerPlayer(SampleWorld& world, const HttpRequest& request)
{
    const json question = QuestionOf(request);
    const auto account = world.FindByToken(question.value("authToken", ""));
    if (!account) return JsonReply({{"Error", "nobody has this token"}});
    world.onlyAsks = true;
    return JsonReply({{"Ok", Answer(world.PlayerOf(*account), question)}});
}

json ListAll(SamplePlayer& player, const json& question)
{
    const auto ids = IdsOf(player);
    const WornGear worn(player);
    json page = Nothing();
    std::size_t next = std::strtoul(question.value("cursor", "").c_str(), nullptr, 10);
    for (const std::size_t end = std::min(next + mostOnAPage, ids.size()); next < end; next++)
        Describe(player, ids[next], worn, page);
    page["total"] = ids.size();
    page["nextCursor"] = next < ids.size() ? std::to_string(next) : "";
    return page;
}

json ListIds(SamplePlayer& player, const json&)
{
    return {{"ids", IdsOf(player)}};
}

json ListTransactions(SamplePlayer& player, const json&)
{
    json list = json::array();
    for (const Transaction& transaction : player.Of<Transactions>().all)
        list.push_back({{"id", "transaction_" + std::to_string(list.size())},
                        {"status", transaction.HasFailed() ? 3 : 1},
                        {"transactionType", 2},
                        {"metadataType", 1}});
    return {{"transactions", list}};
}

HttpResponse ListDetails(SampleWorld& world, const HttpRequest& request)
{
    json lists = Nothing();
    std::map<SamplePlayer*, WornGear> worn;
    world.onlyAsks = true;
    for (const std::string id : QuestionOf(request).value("ids", json::array()))
        if (auto* owner = world.OwnerOf(id)) Describe(*owner, id, worn.try_emplace(owner, *owner).first->second, lists);
    return JsonReply({{"Ok", lists}});
}

HttpResponse Lock(SampleWorld& world, const HttpRequest& request)
{
    const json body = BodyOf(request);
    const auto account = world.FindByToken(BearerOf(request));
    const std::string id = body.value("nft_id", "");
    if (!account) return {401};
    SamplePlayer& player = world.PlayerOf(*account);
    if (!player.heroes.contains(id) && !player.gear.contains(id))
        return JsonReply({{"success", false}, {"reason", "not owned"}});
    player.Lock(id, body.value("lock", false));
    return JsonReply({{"success", true}, {"reason", ""}});
}

const SampleAddress addresses[] = {{"/nft/v2/user/nfts", &AnswerPlayer<&ListAll>},
                                   {"/nft/v2/user/nftIds", &AnswerPlayer<&ListIds>},
                                   {"/nft/v2/user/transactions", &AnswerPlayer<&ListTransactions>},
                                   {"/nft/v2/nft/details", &ListDetails},
                                   {"/nft/item/lock", &Lock}};
} // namespace

// Returns the next free number for a collectible. After the player's last one, starts over with those freed since.
std::string SamplePlayer::NextNumber()
{
    for (int i = 1; i < mostCollectibles; i++)
    {
        if (++lastCollectible == (_number + 1) * mostCollectibles) lastCollectible -= mostCollectibles - 1;
        std::string id = std::to_string(lastCollectible);
        if (!heroes.contains(id) && !gear.contains(id) && !books.contains(id) &&
            !Of<CollectibleRecords>().treasuries.contains(id))
            return id;
    }
    return {};
}

bool SamplePlayer::OpenTreasury(const std::string& id)
{
    if (!Of<CollectibleRecords>().treasuries.erase(id)) return false;
    const auto& types = gameData.GetResource<SO_Equipment>()->GetKeys();
    AddGear(id, std::string(Choose(types, [](std::string_view) { return 1; })));
    return true;
}

void SamplePlayer::Lock(const std::string& id, bool isLocked)
{
    auto& locked = Of<CollectibleRecords>().locked;
    isLocked ? void(locked.insert(id)) : void(locked.erase(id));
}

bool SamplePlayer::IsLocked(const std::string& id)
{
    return Of<CollectibleRecords>().locked.contains(id);
}

void SamplePlayer::SellSomebody()
{
    if (heroes.empty()) return;
    const std::string id =
        std::ranges::max_element(heroes, {}, [](const auto& hero) { return std::stoi(hero.first); })->first;
    Of<Transactions>().all.push_back({id, DateTime::UtcNow()});
    Changed(id);
}

namespace
{
struct Collectibles
{
    SamplePlayer& player;

    // The revealed hero takes the book's place, under the same id.
    gamemsg::RevealNftResponseT Answer(const gamemsg::RevealNftRequestT& request)
    {
        const auto book = player.books.extract(request.NftId);
        if (book.empty()) return {.Success = player.OpenTreasury(request.NftId)};
        Text table = player.gameData.GetItem<SO_TomeData>(book.mapped())->LootTableId;
        for (;;)
        {
            const auto found = player.ChooseFrom<SO_LootTableData>(table, &data::LootTableDataT::Weighting);
            for (const auto& [currency, amount] : ReadAmounts(found.CurrencyKey)) player.Add(currency, amount);
            player.AddHero(request.NftId, found.HeroKey);
            table = found.LootTableKey;
            if (!player.Hero(request.NftId) && !table.Str().empty()) continue;
            using enum data::QuestObjective;
            player.Count(HeroSummon, found.HeroKey);
            player.Count(HeroSummonTome, book.mapped());
            if (const auto* hero = player.gameData.GetItem<SO_HeroData>(found.HeroKey))
            {
                player.Count(HeroSummonElement, data::EnumNameElementSystemTypes(hero->Element));
                player.Count(HeroSummonStar, std::to_string(hero->NatStar));
            }
            player.summoned.push_back(found.HeroKey);
            return {.Success = true};
        }
    }

    gamemsg::DebugResponseT Answer(const gamemsg::DebugAwardNftTreasuryRequestT& request)
    {
        const std::string id = player.NextNumber();
        player.Of<CollectibleRecords>().treasuries[id] = request.TreasuryId;
        player.Changed(id);
        return {.Success = true};
    }
};
} // namespace

static const SampleFeature collectibles([](SamplePlayer& player) {
    player.Learn<gamemsg::RevealNftRequestT, gamemsg::DebugAwardNftTreasuryRequestT>(Collectibles{player});
});
