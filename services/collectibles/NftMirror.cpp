#include "services/collectibles/NftMirror.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "net/PlayerLaunch.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "services/Mark.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroInstance.h"
#include <algorithm>

static constexpr std::size_t mostAtOnce = 50; // collectibles in one request

std::string TokenForNfts()
{
    std::string token;
    const auto* login = ServicesManager::Get<net::ILogin>();
    if (!login || !login->TryGetToken(token))
        Logger::Error("Player launch is invalid, can't process request - missing token that should exist",
                      Owner::Default);
    return token;
}

static bool HasSession()
{
    return The<net::ServerCommunicator>().GetState() == net::ServerCommunicationState::Initialized;
}

NftMirror::NftMirror() : _config(net::PlayerLaunch::Address())
{
    RefreshEachMinute().Forget();
}

// --- Asking

Task<bool> NftMirror::FetchAll()
{
    OkDetailsResponse all;
    std::string cursor;
    do {
        const std::string token = TokenForNfts();
        if (token.empty()) co_return false;
        auto page = co_await NftServiceComms::User::nfts(_config, cursor, token);
        if (!page.Ok)
        {
            Logger::Error("Failed to fetch nft data", Owner::Default,
                          {{"error", page.Error}, {"reason", "error processing request"}});
            co_return false;
        }
        const auto take = [](auto& to, auto& from) {
            to.insert(to.end(), std::make_move_iterator(from.begin()), std::make_move_iterator(from.end()));
        };
        take(all.varnos, page.Ok->varnos);
        take(all.tomes, page.Ok->tomes);
        take(all.equipment, page.Ok->equipment);
        take(all.treasuries, page.Ok->treasuries);
        cursor = page.Ok->nextCursor;
    } while (!Trim(cursor).empty());
    Apply(all);
    _hasFetched = true;
    co_return true;
}

Task<> NftMirror::FetchAllUntilItSucceeds()
{
    while (!co_await FetchAll()) co_await Delay(1);
}

Task<> NftMirror::FetchDetails(std::vector<std::string> wanted)
{
    for (std::string& id : wanted) _wanted.Add(std::move(id));
    if (_wanted.Empty()) return DoneTask();
    if (!_asking || !_asking->IsRunning()) _asking.emplace(AskForDetails());
    return *_asking;
}

// A collectible that the service refuses must not block the others: its batch is halved until it is alone.
Task<> NftMirror::AskForDetails()
{
    std::size_t size = mostAtOnce;
    while (!_wanted.Empty())
    {
        std::vector<std::string> batch;
        for (const std::string& id : _wanted)
            if (batch.size() < size) batch.push_back(id);
        for (const std::string& id : batch) _wanted.Remove(id);
        const auto reply = co_await NftServiceComms::Nft::details(_config, batch);
        _isAway = !reply.Ok && !reply.IsRefused;
        if (reply.Ok)
        {
            Apply(*reply.Ok);
            size = std::min(2 * size, mostAtOnce);
            continue;
        }
        Logger::Error("Failed to fetch nft details", Owner::Default,
                      {{"error", reply.Error}, {"nft_count", std::to_string(batch.size())}});
        if (reply.IsRefused && batch.size() == 1) continue; // skipped until somebody asks for it again
        if (reply.IsRefused) size = batch.size() / 2;
        for (std::string& id : batch) _wanted.Add(std::move(id));
        if (_isAway) co_await Delay(1);
    }
    _hasFetched = true;
}

void NftMirror::Refresh()
{
    _isRefreshDue = true;
    if (!_isRefreshing) RefreshIds().Forget();
}

Task<> NftMirror::RefreshIds()
{
    const Mark refreshing(_isRefreshing);
    while (std::exchange(_isRefreshDue, false))
    {
        _met.clear();
        const std::string token = TokenForNfts();
        const auto reply = token.empty() ? NftServiceComms::Response<OkNftIdsResponse>()
                                         : co_await NftServiceComms::User::nftIds(_config, token);
        if (reply.Ok && reply.Ok->ids)
            FetchDetails(Compare(*reply.Ok->ids)).Forget();
        else
        {
            _isRefreshDue = true;
            co_await Delay(1);
        }
    }
}

Task<> NftMirror::RefreshEachMinute()
{
    while (true)
    {
        co_await Delay(60);
        _askedForScore.clear();
        if (_hasFetched && HasSession()) Refresh();
    }
}

// --- Processing replies

template <class T, class F>
static void ForEach(const std::vector<T>& records, const char* failure, F process)
{
    for (const T& record : records) try
        {
            process(record);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), failure, Owner::Default);
        }
}

void NftMirror::Apply(const OkDetailsResponse& got)
{
    const auto process = [this](const auto& record) { Process(record); };
    ForEach(got.varnos, "failed to process varno nft", process);
    ForEach(got.tomes, "failed to process tome nft", process);
    ForEach(got.equipment, "failed to process equipment nft", process);
    ForEach(got.treasuries, "failed to process treasury nft", process);
    if (!got.equipment.empty()) EquipmentRefreshed::Fire();
    if (!got.varnos.empty()) HeroesRefreshed::Fire();
    NftsUpdated::Fire();
}

static std::vector<Text> TextsOf(const std::vector<std::string>& texts)
{
    return {texts.begin(), texts.end()};
}

static HeroInstance HeroOf(const VarnoNft& hero)
{
    std::vector<data::StatTypes> stats;
    for (const int stat : hero.stats) stats.push_back(static_cast<data::StatTypes>(stat));
    return {.HeroUniqueId = HeroUniqueId(hero.id),
            .HeroId = ToLower(hero.family) + "_" + ToLower(hero.element),
            .Level = hero.level,
            .Ascension = hero.ascension,
            .Evolution = hero.evolution,
            .Skill = hero.skill,
            .HeroScore = hero.heroScore,
            .Locked = hero.locked,
            .SetEdition = hero.setEdition,
            .EquipmentIds = hero.equipment,
            .Randomization = {.TraitIds = TextsOf(hero.traits),
                              .PersonalityId = hero.personality,
                              .StatUpgradeTableId = hero.upgradeTable,
                              .UpgradeStatTypes = std::move(stats),
                              .StatUpgradeBonusParams = hero.statsBonusParams,
                              .Version = hero.rollVersion,
                              .IsFoil = hero.foil}};
}

void NftMirror::Keep(const std::string& id)
{
    ids.insert(id);
    if (_isRefreshing) _met.insert(id);
}

// A hero that is in a transaction is removed. Its id is forgotten, so the hero counts as new if the transaction fails.
void NftMirror::Process(const VarnoNft& hero)
{
    HeroInstance record = HeroOf(hero);
    if (!Trim(hero.transactionId).empty())
    {
        ids.erase(hero.id);
        return void(HeroesRemoved::Fire({record.HeroUniqueId}));
    }
    if (hero.heroScore == 0 || Trim(hero.role).empty())
    {
        if (std::ranges::find(_heroesWithoutScore, hero.id) == _heroesWithoutScore.end())
            _heroesWithoutScore.push_back(hero.id);
        if (!_isUpdatingHeroData) UpdateHeroData().Forget();
    }
    else
        _askedForScore.erase(hero.id);
    tomes.Remove(hero.id); // the hero was in this book
    heroIds.insert(hero.id);
    Keep(hero.id);
    HeroUpdated::Fire(std::make_shared<const HeroInstance>(std::move(record)));
}

void NftMirror::Process(const TomeNft& book)
{
    if (heroIds.contains(book.id) || !book.transactionId.empty()) return;
    tomes.Set(book.id, book);
    Keep(book.id);
}

void NftMirror::Process(const EquipmentNft& piece)
{
    if (!Trim(piece.transactionId).empty())
    {
        ids.erase(piece.id);
        return void(EquipmentRemoved::Fire(piece.id));
    }
    CurrencyPairs stored;
    for (const auto& [id, quantity] : piece.storedCurrency) stored.push_back({id, quantity});
    treasuries.Remove(piece.id);
    equipmentIds.insert(piece.id);
    Keep(piece.id);
    EquipmentUpdated::Fire(std::make_shared<const EquipmentInstance>(
        EquipmentInstance{.Id = piece.id,
                          .Slot = piece.slot,
                          .Type = piece.equipmentType,
                          .Stars = piece.stars,
                          .Rarity = piece.rarity,
                          .PrimaryStat = EquipmentUtil::ParseStatType(piece.primaryStat),
                          .SecondaryStats = EquipmentUtil::ParseStatTypes(piece.secondaryStats),
                          .RuneSlots = piece.runeSlots,
                          .EquippedRunes = piece.equippedRunes,
                          .SetEdition = piece.setEdition,
                          .Level = piece.level,
                          .Ascension = piece.ascension,
                          .UnlockedStats = piece.unlockedStats,
                          .StatUpgrades = piece.upgradedStats,
                          .StoredCurrency = EquipmentUtil::GetStoredCurrencies(std::move(stored)),
                          .Locked = piece.locked}));
}

void NftMirror::Process(const TreasuryNft& treasury)
{
    if (equipmentIds.contains(treasury.id) || !treasury.transactionId.empty()) return;
    treasuries.Set(treasury.id, treasury);
    Keep(treasury.id);
}

std::vector<std::string> NftMirror::Compare(const std::vector<std::string>& owned)
{
    std::set<std::string> gone = ids;
    std::vector<std::string> fresh;
    for (const std::string& id : owned)
        if (gone.erase(id) == 0 && !ids.contains(id)) fresh.push_back(id);
    for (const std::string& id : std::exchange(_met, {})) gone.erase(id);
    if (gone.empty()) return fresh;

    std::vector<HeroUniqueId> goneHeroes;
    std::vector<std::string> goneGear;
    for (const std::string& id : gone)
    {
        ids.erase(id);
        tomes.Remove(id);
        treasuries.Remove(id);
        if (equipmentIds.erase(id)) goneGear.push_back(id);
        if (HeroUniqueId hero; heroIds.contains(id) && HeroUniqueId::FromText(id, hero)) goneHeroes.push_back(hero);
    }
    for (const std::string& id : goneGear) EquipmentRemoved::Fire(id);
    if (!goneGear.empty()) EquipmentRefreshed::Fire();
    if (!goneHeroes.empty()) HeroesRemoved::Fire(goneHeroes);
    NftsUpdated::Fire();
    return fresh;
}

// The game server computes missing scores and roles; they arrive with the hero's next details.
Task<> NftMirror::UpdateHeroData()
{
    const Mark updating(_isUpdatingHeroData);
    for (co_await Delay(0.1); !_heroesWithoutScore.empty(); co_await Delay(0.1))
    {
        const std::string id = _heroesWithoutScore.front();
        _heroesWithoutScore.erase(_heroesWithoutScore.begin());
        if (!_hasFetched || !HasSession()) continue;
        if (_askedForScore.insert(id).second)
            co_await WhenAny(The<net::ServerCommunicator>().UpdateHeroData(id));
        else
            _heroesWithoutScore.push_back(id); // the server couldn't compute it: retried in the next minute
    }
}
