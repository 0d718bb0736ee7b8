#include "sample/game_server/SamplePlayer.h"
#include "KeltoGameDataTypes/runtime/LootWeight.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"

using namespace gamemsg;

std::vector<Amount> ReadAmounts(const std::string& text)
{
    std::vector<Amount> amounts;
    for (const std::string& part : Split(text, ",|"))
    {
        const auto words = Split(part, " ");
        for (std::size_t i = 0; i < words.size(); i += 2)
        {
            Amount amount{words[i]};
            if (i + 1 < words.size()) StandardParser::ParseInt(words[i + 1], amount.count);
            const auto before = std::ranges::find(amounts, amount.id, &Amount::id);
            if (before == amounts.end())
                amounts.push_back(amount);
            else
                before->count += amount.count;
        }
    }
    return amounts;
}

static void List(RewardType type, const std::string& amounts, Rewards& rewards)
{
    for (const auto& [id, count] : ReadAmounts(amounts))
        rewards.push_back(std::make_shared<RewardT>(RewardT{.RewardType = type, .Amount = count, .Id = id}));
}

Rewards ReadRewards(const std::vector<Text>& phrases)
{
    static const ById<RewardType> types{{"currency", RewardType::Currency},
                                        {"loottable", RewardType::LootTable},
                                        {"hero", RewardType::Hero},
                                        {"tome", RewardType::Tome},
                                        {"equipment", RewardType::Equipment}};
    Rewards rewards;
    for (const std::string& phrase : phrases)
    {
        const auto end = std::min(phrase.find(' '), phrase.size());
        if (const auto type = types.find(phrase.substr(0, end)); type != types.end())
            List(type->second, phrase.substr(end), rewards);
    }
    return rewards;
}

void AddTo(Rewards& rewards, const RewardT& reward)
{
    const auto same = std::ranges::find_if(rewards, [&](const auto& before) {
        return before->RewardType == reward.RewardType && before->Id == reward.Id &&
               before->RewardCategory == reward.RewardCategory;
    });
    if (same == rewards.end())
        rewards.push_back(std::make_shared<RewardT>(reward));
    else
        (*same)->Amount += reward.Amount;
}

std::int64_t WeekOf(DateTime time)
{
    return time.Ticks() / TimeSpan::TicksPerDay / 7; // the first day of year 1 was a Monday
}

Text FileTimeText(DateTime time)
{
    return std::to_string(time.FileTime());
}

DateTime ReadFileTime(const Text& text)
{
    std::int64_t time = 0;
    StandardParser::ParseLong(text, time);
    return DateTime::FromFileTime(time);
}

static std::vector<void (*)(SamplePlayer&)>& Features()
{
    static std::vector<void (*)(SamplePlayer&)> features;
    return features;
}

SampleFeature::SampleFeature(void (*learn)(SamplePlayer&))
{
    Features().push_back(learn);
}

SamplePlayer::SamplePlayer(const IGameDataProvider& data, DateTime born, int number)
    : _number(number), gameData(data), present(born), random(static_cast<int>(born.Ticks() / 10'000))
{
    BeginUpdates();
    lastCollectible = number * mostCollectibles;
    records.Add<Belongings>(*this);
    const std::string which = number == 0 ? "" : std::to_string(IsNewcomer() ? number : number / mostOnAServer + 1);
    account = {.Id = number == 0 ? "sample_player" : (IsNewcomer() ? "player_" : "sample_player_") + which,
               .Level = 1,
               .AccountName = IsNewcomer() || number == 0 ? "Player" : "Player " + which,
               .AccountAvatar = "hero_ember_knight"};
    account.AccountCreationDate = account.LastEnergyRegenTime = account.LastPvpEnergyRegenTime =
        account.LastEquipEnergyRegenTime = account.LastDailyResetTime = FileTimeText(Now());
    account.HasDebugPermissions = account.HasPvpPreviewPermissions = account.UseActionCams = true;
    Add("energy", LevelRow(1)->EnergyCap);
    Add("pvp_energy", constants.PvPMaxEnergy());
    Add("equip_energy", constants.MaxEquipEnergy());
    if (IsNewcomer()) Add("username_change", 1);
    account.LastAcceptedTermsVersion = IsNewcomer() ? -1 : termsVersion;
    TakeWhatIsNew();
    SendMail("mail_welcome");

    for (const auto learn : Features()) learn(*this);
    BeginUpdates();
}

namespace
{
struct FirstHeroes
{
    std::set<std::string> met;
};
} // namespace

void SamplePlayer::TakeWhatIsNew()
{
    for (const std::string_view hero : gameData.GetResource<SO_HeroData>()->GetKeys())
        if ((!IsNewcomer() || std::ranges::count(firstTeam, hero)) && Of<FirstHeroes>().met.emplace(hero).second)
            AddHero(NextNumber(), std::string(hero));
    OpenCampaigns();
}

void SamplePlayer::KeepIn(Database& database)
{
    // Heroes, gear, books and levels that are missing from the game data stay in the database until they are back.
    records.KeepIn(database, _number, [this] {
        std::erase_if(heroes, [&](const auto& hero) { return !gameData.GetItem<SO_HeroData>(hero.second.Id); });
        std::erase_if(gear, [&](const auto& piece) { return !gameData.GetItem<SO_Equipment>(piece.second.type); });
        std::erase_if(books, [&](const auto& book) { return !gameData.GetItem<SO_TomeData>(book.second); });
        std::erase_if(runs, [&](const auto& run) { return !rows.GetItem<SO_LevelData>(run.first); });
    });
    TakeWhatIsNew();
    BeginUpdates();
}

static ResponseT WithoutUpdates()
{
    ResponseT response;
    response.Updates = std::make_shared<UpdatesT>();
    response.Updates->InventoryLevel = -1; // unchanged
    return response;
}

void SamplePlayer::BeginUpdates()
{
    updates = WithoutUpdates().Updates;
}

bool SamplePlayer::HasUpdates() const
{
    ResponseT response;
    response.Updates = updates;
    return PackMessage(response) != PackMessage(WithoutUpdates());
}

ResponseT SamplePlayer::Answer(const RequestT& request)
{
    if (request.RequestId > 0) // a request without a number doesn't show that earlier answers have arrived
    {
        const auto then = std::exchange(_onceArrived, nullptr);
        if (request.RequestId > std::exchange(_latestRequest, request.RequestId) && then) then();
    }
    ResponseT response;
    response.RequestId = request.RequestId;
    response.Updates = updates;
    const auto handler = _handlers.find(request.MessageType);
    if (handler == _handlers.end())
    {
        Logger::Warning("No feature of the sample's server has learned to answer this", Owner::Default,
                        {{"request", std::string(Messages().GetMessageName(request.MessageType))}});
        Fail(FailureReason::InvalidMessageType, response);
    }
    else
        handler->second(request, response);
    BeginUpdates();
    return response;
}

void SamplePlayer::HasAnswered(bool isKept)
{
    if (isKept) return _news.clear();
    summoned.clear();
    BeginUpdates();
}

void SamplePlayer::Fail(FailureReason reason, ResponseT& response)
{
    response.MessageType = MessageTypeOf<FailedResponseT>().id;
    response.MessageData = PackMessage(FailedResponseT{.Reason = reason});
}

DateTime SamplePlayer::Now() const
{
    return present + TimeSpan::FromDays(account.TimeOffsetDays) + TimeSpan::FromHours(account.TimeOffsetHours) +
           TimeSpan::FromMinutes(account.TimeOffsetMinutes);
}

namespace
{
// Where a timespan begins or ends: "monday" or "20240131", and perhaps an hour, as in "monday-18".
struct Edge
{
    bool isWeekday;
    std::int64_t hour; // of the week; with a date, its digits and the hour: 2024013118

    explicit Edge(const std::string& text)
    {
        static const std::vector<std::string> days{"sunday",   "monday", "tuesday", "wednesday",
                                                   "thursday", "friday", "saturday"};
        const auto parts = Split(text, "-");
        const auto day = parts.empty() ? days.end() : std::ranges::find(days, parts[0]);
        isWeekday = day != days.end();
        std::int64_t date = 0;
        if (!isWeekday && !parts.empty()) StandardParser::ParseLong(parts[0], date);
        int ofDay = 0;
        if (parts.size() > 1) StandardParser::ParseInt(parts[1], ofDay);
        hour = (isWeekday ? (day - days.begin()) * 24 : date * 100) + ofDay;
    }
};
} // namespace

bool SamplePlayer::IsOpen(const std::vector<Text>& timespans) const
{
    return IsOpen(timespans, Now());
}

bool SamplePlayer::IsOpen(const std::vector<Text>& timespans, DateTime then) const
{
    const auto isNow = [&](const std::string& id) {
        const auto* span = gameData.GetItem<SO_TimespanData>(id);
        if (!span) return isOpenForPlayer(id, then);
        const Edge begin(span->StartDate), end(span->EndDate);
        const std::int64_t date = then.Year() * 10000 + then.Month() * 100 + then.Day();
        const std::int64_t hour = (begin.isWeekday ? then.DayOfWeek() * 24 : date * 100) + then.Hour();
        const bool hasBegun = begin.hour <= hour, goesOn = hour < end.hour;
        if (begin.isWeekday != end.isWeekday) return false;
        return begin.hour <= end.hour ? hasBegun && goesOn : begin.isWeekday && (hasBegun || goesOn);
    };
    return timespans.empty() || std::ranges::any_of(timespans, isNow);
}

const data::AccountLevelDataT* SamplePlayer::LevelRow(int level) const
{
    return gameData.GetItem<SO_AccountLevelData>(std::to_string(level));
}

void SamplePlayer::AccountChanged()
{
    updates->UpdatedAccount = std::make_shared<AccountDetailsT>(account);
}

int SamplePlayer::Balance(const std::string& currency) const
{
    const auto pair = wallet.find(currency);
    return pair == wallet.end() ? 0 : pair->second.Quantity;
}

void SamplePlayer::Add(const std::string& currency, int amount)
{
    auto& pair = wallet[currency];
    pair.Id = currency;
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    pair.Quantity = static_cast<int>(std::min(std::int64_t(pair.Quantity) + amount, most));
    Tell(updates->UpdatedCurrencies, pair);
    using enum data::QuestObjective;
    amount < 0 ? Count(CurrencySpend, currency, -amount) : Count(CurrencyAcquire, currency, amount);
}

bool SamplePlayer::Pay(const std::vector<Amount>& prices)
{
    for (const Amount& price : prices)
        if (Balance(price.id) < price.count) return false;
    for (const Amount& price : prices) Add(price.id, -price.count);
    return true;
}

void SamplePlayer::AddEach(const std::vector<Text>& currencies, const std::vector<int>& amounts)
{
    for (std::size_t i = 0; i < std::min(currencies.size(), amounts.size()); i++) Add(currencies[i], amounts[i]);
}

const data::LootTableDataT* SamplePlayer::Draw(const std::vector<data::LootTableDataT>& table)
{
    if (!isLive) return &Choose(table, &data::LootTableDataT::Weighting); // the old weights
    // A chest that was paid for mustn't be empty just because this server can't judge a condition.
    auto weights =
        LootWeights(table, account.Level, [this](const auto& conditions) { return Meets(conditions, true); });
    std::erase_if(weights, [](const LootWeight& entry) { return entry.weight <= 0; });
    return weights.empty() ? nullptr : Choose(weights, &LootWeight::weight).entry;
}

void SamplePlayer::Give(const Rewards& rewards, Rewards& given, RewardCategory category, const GearGrade& grade)
{
    const auto note = [&](const RewardT& reward, int amount, const std::string& uniqueId) {
        given.push_back(std::make_shared<RewardT>(reward));
        given.back()->Amount = amount;
        if (!uniqueId.empty()) given.back()->UniqueId = uniqueId;
        given.back()->RewardCategory = category;
    };
    for (const auto& reward : rewards)
    {
        if (reward->RewardType == RewardType::Currency)
        {
            Add(reward->Id, reward->Amount);
            RewardT named = *reward;
            named.RewardCategory = category;
            AddTo(given, named);
            continue;
        }
        for (int i = 0; i < reward->Amount; i++)
        {
            if (reward->RewardType == RewardType::LootTable)
            {
                const auto before = lootOfBefore.find(reward->Id);
                const auto* table = gameData.GetItem<SO_LootTableData>(before == lootOfBefore.end() ? reward->Id.Str()
                                                                                                    : before->second);
                if (!table) break;
                const auto* drawn = Draw(*table);
                if (!drawn) break;
                const auto& loot = *drawn;
                Rewards found;
                List(RewardType::LootTable, loot.LootTableKey, found);
                List(RewardType::Currency, loot.CurrencyKey, found);
                List(RewardType::Hero, loot.HeroKey, found);
                List(RewardType::Tome, loot.TomeKey, found);
                List(RewardType::Equipment, loot.EquipmentKey, found);
                // An entry that names stars sets the gear's grade, also in the tables that it leads to.
                GearGrade itsGrade = grade;
                if (loot.EquipmentStarKey > 0)
                    itsGrade = {FromText<data::LootQuality>(loot.EquipmentQualityKey.Str()).value_or(grade.quality),
                                loot.EquipmentStarKey};
                Give(found, given, category, itsGrade);
                continue;
            }
            const std::string id = NextNumber();
            if (id.empty()) break;
            if (reward->RewardType == RewardType::Hero) AddHero(id, reward->Id);
            if (reward->RewardType == RewardType::Equipment) AddGear(id, reward->Id, grade);
            if (reward->RewardType == RewardType::Tome && gameData.GetItem<SO_TomeData>(reward->Id))
                books[id] = reward->Id;
            if (!heroes.contains(id) && !gear.contains(id) && !books.contains(id)) break; // no such hero, gear or book
            Changed(id);
            note(*reward, 1, id);
            // A piece of gear is named by set, stars, quality and slot: "set_vigor-1-Common-weapon".
            if (const auto piece = gear.find(id); piece != gear.end())
                given.back()->Id = gameData.GetItem<SO_Equipment>(piece->second.type)->SetId.Str() + "-" +
                                   std::to_string(piece->second.stars) + "-" +
                                   data::EnumNameLootQuality(piece->second.quality) + "-" +
                                   ToLower(data::EnumNameEquipmentSlot(piece->second.slot));
        }
    }
}

void SamplePlayer::Changed(const std::string& collectible)
{
    if (!Contains(updates->NftUpdates, collectible)) updates->NftUpdates.push_back(collectible);
}
