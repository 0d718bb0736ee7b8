#include "sample/game_server/SamplePlayer.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "KeltoNetworking/game/store_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/StandardParser.h"
#include <cmath>
#include <set>
#include <sstream>

using namespace gamemsg;

namespace
{
using Rewards = std::vector<std::shared_ptr<RewardT>>;

template <class T>
using ById = std::map<std::string, T>;

struct Amount
{
    std::string id;
    int count = 1;
};

// "energy 5, soft_currency 100"
std::vector<Amount> Amounts(const std::string& text)
{
    std::vector<Amount> amounts;
    std::istringstream parts(text);
    for (std::string part; std::getline(parts, part, ',');)
    {
        std::istringstream words(part);
        Amount amount;
        if (!(words >> amount.id)) continue;
        if (!(words >> amount.count)) amount.count = 1;
        amounts.push_back(amount);
    }
    return amounts;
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

std::int64_t Week(DateTime time)
{
    return time.Ticks() / TimeSpan::TicksPerDay / 7; // the first day of year 1 was a Monday
}

// Of a list in the updates: each record once, as it now is.
template <class T>
void Tell(std::vector<std::shared_ptr<T>>& list, const T& record)
{
    for (const auto& told : list)
        if (told->Id == record.Id) return void(*told = record);
    list.push_back(std::make_shared<T>(record));
}

template <class T>
void TellAll(std::vector<std::shared_ptr<T>>& list, const ById<T>& records)
{
    for (const auto& [id, record] : records) Tell(list, record);
}

template <class T>
T Successful()
{
    T reply;
    reply.Success = true;
    return reply;
}

struct NoGroups : IHasAbDataConfig
{
    const AbTests& GetActiveNonDefaultTestTypes() const override { return none; }
    AbTests none;
};
} // namespace

struct SamplePlayer::State
{
    const IGameDataProvider& gameData;
    NoGroups groups;
    AbGameDataProvider rows{gameData, groups};
    Constants constants{gameData};
    PcgRandom random;

    AccountDetailsT account;
    std::vector<Text> seen;
    ById<CurrencyPairT> wallet;
    ById<TeamT> teams;
    int lastNewTeam = 0;
    ById<CampaignProgressT> campaigns;
    ById<LevelRunInfoT> runs;
    ById<QuestT> quests;
    std::set<std::string> collectedQuests;
    ById<std::string> battles; // levels by battle
    int lastBattle = 0;
    ById<std::string> lastTeams; // by level and by campaign
    std::string lastTeam;
    ById<int> tutorials; // how often they were finished
    ById<StoreOfferPurchaseInfoT> purchases;
    std::set<std::string> everPurchased;
    bool isNew = true;
    CheckPlannedMaintenanceResponseT maintenance;

    std::shared_ptr<UpdatesT> updates; // of the request that is being answered

    using Handler = std::function<void(const RequestT&, ResponseT&)>;
    std::map<int, Handler> handlers;

    explicit State(const IGameDataProvider& data) : gameData(data)
    {
        account = {.Id = "sample_player", .Level = 1, .AccountName = "Player", .AccountAvatar = "hero_ember_knight"};
        account.AccountCreationDate = account.LastEnergyRegenTime = account.LastPvpEnergyRegenTime =
            account.LastEquipEnergyRegenTime = account.LastDailyResetTime = FileTimeText(Now());
        account.HasDebugPermissions = true;
        for (const auto& [currency, balance] : {Amount{"energy", EnergyCap()},
                                                {"pvp_energy", constants.PvPMaxEnergy()},
                                                {"equip_energy", constants.MaxEquipEnergy()}})
            wallet[currency] = {.Id = currency, .Quantity = balance};
        for (const std::string_view campaign : gameData.GetResource<SO_CampaignLevelsData>()->GetKeys())
            campaigns[std::string(campaign)] = {.Id = campaign};

        Learn<LoginRequestT, PingRequestT, CheckPlannedMaintenanceRequestT, EnsureNftWalletRequestT, GetMailRequestT,
              GetABTestGroupsRequestT>();
        Learn<AccountInitRequestT, GetCurrenciesRequestT, AddAccountSeenEntityRequestT, LevelUpAccountRequestT,
              CheckEnergyRegenRequestT, CheckPvpEnergyRegenRequestT, CheckEquipEnergyRegenRequestT,
              CheckCampaignResetsRequestT>();
        Learn<SetAccountNameRequestT, SetAccountAvatarRequestT, SetAccountPvpRegionRequestT, SetUseActionCamsRequestT,
              SetLastAcceptedTermsVersionRequestT, LocalNotificationsAuthorizationRequestT>();
        Learn<WorldInitRequestT, GetLevelRunInfoRequestT, SetLastTeamUsedRequestT, StartBattleRequestT,
              EndBattleRequestT>();
        Learn<GetTeamsRequestT, SetTeamRequestT, RemoveTeamRequestT>();
        Learn<GetTutorialRecordsRequestT, EndTutorialRecordRequestT>();
        Learn<QuestsInitRequestT, CalculateQuestResetTimersRequestT, StartQuestsRequestT, ProgressQuestsRequestT,
              CompleteQuestRequestT, CompleteQuestsRequestT>();
        Learn<StoreInitRequestT, GetActiveShopOffersRequestT, TryPurchaseRequestT>();
        Learn<DebugGiveCurrencyRequestT, DebugSetTimeOffsetRequestT>();
    }

    template <class... Requests>
    void Learn()
    {
        ((handlers[MessageTypeOf<Requests>().id] =
              [this](const RequestT& request, ResponseT& response) {
                  const auto message = ParseMessage<Requests>(request.MessageData);
                  if (!message) return Fail(FailureReason::InvalidMessageData, response);
                  const auto reply = Answer(*message);
                  response.MessageType = MessageTypeOf<std::remove_const_t<decltype(reply)>>().id;
                  response.MessageData = PackMessage(reply);
              }),
         ...);
    }

    static void Fail(FailureReason reason, ResponseT& response)
    {
        response.MessageType = MessageTypeOf<FailedResponseT>().id;
        response.MessageData = PackMessage(FailedResponseT{.Reason = reason});
    }

    static void AnswerUnknown(int type, ResponseT& response)
    {
        std::string name(Messages().GetMessageName(type));
        name = name.substr(0, name.rfind("Request"));
        if (name.starts_with("Debug")) name = "Debug";
        if (name.ends_with("AutoPlayLog")) name = "AutoPlayLog";
        response.MessageType = Messages().GetMessageType(name + "Response");
        if (!response.MessageType) return Fail(FailureReason::InvalidMessageType, response);
        response.MessageData = PackMessage(PingRequestT()); // an empty table is an empty message of any type
    }

    // Time and balances.

    DateTime Now() const
    {
        return DateTime::UtcNow() + TimeSpan::FromDays(account.TimeOffsetDays) +
               TimeSpan::FromHours(account.TimeOffsetHours) + TimeSpan::FromMinutes(account.TimeOffsetMinutes);
    }

    void AccountChanged() { updates->UpdatedAccount = std::make_shared<AccountDetailsT>(account); }

    const data::AccountLevelDataT* Level(int level) const
    {
        return gameData.GetItem<SO_AccountLevelData>(std::to_string(level));
    }

    int EnergyCap() const { return Level(account.Level)->EnergyCap; }

    int Balance(const std::string& currency) const
    {
        const auto pair = wallet.find(currency);
        return pair == wallet.end() ? 0 : pair->second.Quantity;
    }

    void Add(const std::string& currency, int amount)
    {
        auto& pair = wallet[currency];
        pair.Id = currency;
        pair.Quantity += amount;
        Tell(updates->UpdatedCurrencies, pair);
    }

    // All of it or nothing.
    bool Pay(const std::string& cost)
    {
        const auto prices = Amounts(cost);
        for (const Amount& price : prices)
            if (Balance(price.id) < price.count) return false;
        for (const Amount& price : prices) Add(price.id, -price.count);
        return true;
    }

    void Give(const std::string& kind, const std::string& what, RewardCategory category, Rewards& rewards)
    {
        static const ById<RewardType> types{{"currency", RewardType::Currency},
                                            {"hero", RewardType::Hero},
                                            {"tome", RewardType::Tome},
                                            {"equipment", RewardType::Equipment}};
        for (const auto& [id, count] : Amounts(what))
        {
            if (kind == "loottable")
            {
                for (int i = 0; i < count; i++) GiveLoot(id, category, rewards);
                continue;
            }
            if (kind == "currency") Add(id, count);
            rewards.push_back(std::make_shared<RewardT>(
                RewardT{.RewardType = types.at(kind), .Amount = count, .Id = id, .RewardCategory = category}));
        }
    }

    void GiveLoot(const std::string& table, RewardCategory category, Rewards& rewards)
    {
        const auto& choices = *gameData.GetItem<SO_LootTableData>(table);
        int total = 0;
        for (const auto& choice : choices) total += choice.Weighting;
        int left = random.Next(total);
        for (const auto& choice : choices)
        {
            left -= choice.Weighting;
            if (left >= 0) continue;
            Give("loottable", choice.LootTableKey, category, rewards);
            Give("currency", choice.CurrencyKey, category, rewards);
            Give("hero", choice.HeroKey, category, rewards);
            Give("tome", choice.TomeKey, category, rewards);
            Give("equipment", choice.EquipmentKey, category, rewards);
            return;
        }
    }

    // "currency soft_currency 100"
    void Give(const std::vector<Text>& phrases, Rewards& rewards, RewardCategory category = RewardCategory::Other)
    {
        for (const std::string& phrase : phrases)
        {
            const auto end = phrase.find(' ');
            Give(phrase.substr(0, end), phrase.substr(end), category, rewards);
        }
    }

    void Regenerate(const std::string& currency, Text AccountDetailsT::* lastTime, float hours, int cap)
    {
        const TimeSpan period = TimeSpan::FromSeconds(std::ceil(hours * 3600));
        const DateTime last = std::min(ReadFileTime(account.*lastTime), Now()); // the clock may have been set back
        const std::int64_t steps = (Now() - last).Ticks() / period.Ticks();
        account.*lastTime = FileTimeText(last + TimeSpan(steps * period.Ticks()));
        AccountChanged();
        const auto missing = std::max(cap - Balance(currency), 0);
        if (const auto gained = std::min<std::int64_t>(steps, missing)) Add(currency, static_cast<int>(gained));
    }

    // Logging in.

    LoginResponseT Answer(const LoginRequestT& request)
    {
        LoginResponseT reply{.Success = true, .SessionId = "sample_session"};
        reply.GameDataMatches = request.GameDataVersion == constants.GetGameDataVersion();
        reply.IsNewAccount = std::exchange(isNew, false);
        return reply;
    }

    PingResponseT Answer(const PingRequestT&) { return {.TimeStamp = FileTimeText(DateTime::UtcNow())}; }
    CheckPlannedMaintenanceResponseT Answer(const CheckPlannedMaintenanceRequestT&) { return maintenance; }
    EnsureNftWalletResponseT Answer(const EnsureNftWalletRequestT&) { return {.Success = true}; }
    GetMailResponseT Answer(const GetMailRequestT&) { return Successful<GetMailResponseT>(); }
    GetABTestGroupsResponseT Answer(const GetABTestGroupsRequestT&) { return Successful<GetABTestGroupsResponseT>(); }

    // The account.

    AccountInitResponseT Answer(const AccountInitRequestT&)
    {
        AccountInitResponseT reply;
        reply.AccountDetails = std::make_shared<AccountDetailsT>(account);
        reply.SeenEntities = seen;
        return reply;
    }

    GetCurrenciesResponseT Answer(const GetCurrenciesRequestT&)
    {
        TellAll(updates->UpdatedCurrencies, wallet);
        return {};
    }

    AddAccountSeenEntityResponseT Answer(const AddAccountSeenEntityRequestT& request)
    {
        seen.insert(seen.end(), request.Entities.begin(), request.Entities.end());
        updates->UpdatedSeenEntities = request.Entities;
        return {};
    }

    LevelUpAccountResponseT Answer(const LevelUpAccountRequestT&)
    {
        const auto* next = Level(account.Level + 1);
        if (!next) return {.Result = LevelUpAccountResult::ErrorAtMaxLevel};
        if (Balance("account_xp_currency") < next->AccountXP)
            return {.Result = LevelUpAccountResult::ErrorDidNotLevelUp};
        account.Level++;
        AccountChanged();
        Rewards rewards;
        Give(next->Rewards, rewards);
        return {.Result = LevelUpAccountResult::Success};
    }

    CheckEnergyRegenResponseT Answer(const CheckEnergyRegenRequestT&)
    {
        Regenerate("energy", &AccountDetailsT::LastEnergyRegenTime, constants.GetEnergyRegenTimeInHours(), EnergyCap());
        return {.Success = true};
    }

    CheckPvpEnergyRegenResponseT Answer(const CheckPvpEnergyRegenRequestT&)
    {
        Regenerate("pvp_energy", &AccountDetailsT::LastPvpEnergyRegenTime, constants.GetPvpEnergyRegenTimeInHours(),
                   constants.PvPMaxEnergy());
        return {.Success = true};
    }

    CheckEquipEnergyRegenResponseT Answer(const CheckEquipEnergyRegenRequestT&)
    {
        Regenerate("equip_energy", &AccountDetailsT::LastEquipEnergyRegenTime,
                   constants.GetEquipEnergyRegenTimeInHours(), constants.MaxEquipEnergy());
        return {.Success = true};
    }

    CheckCampaignResetsResponseT Answer(const CheckCampaignResetsRequestT&)
    {
        using enum CheckCampaignResetsResult;
        const DateTime last = ReadFileTime(account.LastDailyResetTime), now = Now();
        auto result = last.Date() == now.Date() ? DidNotReset : ResetDaily;
        if (Week(last) != Week(now)) result = ResetDailyAndWeekly;
        if (last.Month() != now.Month() || last.Year() != now.Year()) result = ResetDailyWeeklyMonthly;
        account.LastDailyResetTime = FileTimeText(now);
        AccountChanged();

        // Both enumerations count from the day to the month.
        const auto isDue = [&](data::QuestResetType frequency) {
            return frequency != data::QuestResetType::None && static_cast<int>(frequency) <= static_cast<int>(result);
        };
        const auto resetQuest = [&](const std::string& id) {
            const auto* quest = gameData.GetItem<SO_QuestData>(id);
            if (!quest || !isDue(quest->ResetFreq)) return false;
            updates->ResetQuests.push_back(id);
            return true;
        };
        std::erase_if(quests, [&](const auto& quest) { return resetQuest(quest.first); });
        std::erase_if(collectedQuests, resetQuest);
        std::erase_if(purchases, [&](const auto& purchase) {
            using enum data::QuestResetType;
            const std::string& period = rows.GetItem<SO_StoreOfferData>(purchase.first)->RefreshType;
            return isDue(period == "daily"     ? Daily
                         : period == "weekly"  ? Weekly
                         : period == "monthly" ? Monthly
                                               : None);
        });
        return {.Result = result};
    }

    SetAccountNameResponseT Answer(const SetAccountNameRequestT& request)
    {
        account.AccountName = request.AccountName;
        AccountChanged();
        return {.Success = true, .AccessToken = "sample_token"};
    }

    SetAccountAvatarResponseT Answer(const SetAccountAvatarRequestT& request)
    {
        account.AccountAvatar = request.AccountAvatar;
        AccountChanged();
        return {.Success = true};
    }

    SetAccountPvpRegionResponseT Answer(const SetAccountPvpRegionRequestT& request)
    {
        account.PreferredPvpRegion = request.Region;
        account.PvpRegionPrefInited = true;
        AccountChanged();
        return {.Success = true};
    }

    SetUseActionCamsResponseT Answer(const SetUseActionCamsRequestT& request)
    {
        account.UseActionCams = request.UseActionCams;
        AccountChanged();
        return {};
    }

    SetLastAcceptedTermsVersionResponseT Answer(const SetLastAcceptedTermsVersionRequestT& request)
    {
        account.LastAcceptedTermsVersion = request.AcceptedVersion;
        AccountChanged();
        return {.Success = true};
    }

    LocalNotificationsAuthorizationResponseT Answer(const LocalNotificationsAuthorizationRequestT& request)
    {
        account.HasLocalNotificationsAuth = request.HasAuth;
        AccountChanged();
        return {.Success = true};
    }

    // Campaigns and battles.

    WorldInitResponseT Answer(const WorldInitRequestT& request)
    {
        if (request.EndPreviousBattles) battles.clear();
        TellAll(updates->UpdatedCampaigns, campaigns);
        TellAll(updates->UpdatedLevelRunInfos, runs);
        WorldInitResponseT reply;
        reply.LastTeamId = lastTeam;
        for (const auto& [place, team] : lastTeams)
            reply.LevelsLastTeams.push_back(
                std::make_shared<LastTeamUsedDataT>(LastTeamUsedDataT{.TeamType = place, .TeamId = team}));
        return reply;
    }

    GetLevelRunInfoResponseT Answer(const GetLevelRunInfoRequestT& request)
    {
        GetLevelRunInfoResponseT reply;
        for (const Text& level : request.LevelIds)
            if (const auto run = runs.find(level); run != runs.end()) Tell(reply.LevelRunInfos, run->second);
        return reply;
    }

    SetLastTeamUsedResponseT Answer(const SetLastTeamUsedRequestT& request)
    {
        lastTeams[request.LevelId] = lastTeams[request.CampaignId] = lastTeam = request.TeamId.Str();
        return {};
    }

    // Of a campaign, counted from 0.
    int PlaceOf(const std::string& levelId, const std::string& campaign) const
    {
        const auto steps = rows.GetItemList<SO_CampaignLevelsData>(campaign);
        return static_cast<int>(std::ranges::find(steps, levelId, [](auto* step) { return step->Level.Str(); }) -
                                steps.begin());
    }

    StartBattleResponseT Answer(const StartBattleRequestT& request)
    {
        using enum StartBattleResult;
        const auto* level = rows.GetItem<SO_LevelData>(request.LevelId);
        if (!level) return {.Result = ErrorLevelDoesNotExist};
        if (PlaceOf(request.LevelId, level->CampaignId) > campaigns[level->CampaignId].HighestLevelUnlocked)
            return {.Result = ErrorLevelLocked};
        if (!Pay(level->Cost)) return {.Result = ErrorNotEnoughCurrency};
        const std::string battle = "battle_" + std::to_string(++lastBattle);
        battles[battle] = request.LevelId;
        return {.Result = Started, .BattleId = battle};
    }

    EndBattleResponseT Answer(const EndBattleRequestT& request)
    {
        using enum RewardCategory;
        EndBattleResponseT reply;
        const auto battle = battles.extract(request.BattleId);
        if (battle.empty() || !request.PerformanceInfo)
        {
            reply.Result = EndBattleResult::ErrorUnknownBattle;
            return reply;
        }
        const std::string& levelId = battle.mapped();
        const auto& performance = *request.PerformanceInfo;
        auto& run = runs[levelId];
        run.Id = levelId;
        const bool isFirstWin = run.Attempts == run.FailedAttempts;
        run.Attempts++;
        if (!performance.Won)
        {
            run.FailedAttempts++;
            Tell(updates->UpdatedLevelRunInfos, run);
            return reply;
        }

        const auto* level = rows.GetItem<SO_LevelData>(levelId);
        if (isFirstWin) Give(level->FirstClearRewards, reply.Rewards, FirstClear);
        if (run.Stars < 3 && performance.Stars >= 3) Give(level->ThreeStarRewards, reply.Rewards, ThreeStar);
        Give(level->RegularRewards, reply.Rewards, Regular);
        Give(level->ExtraRewards, reply.Rewards, Extra);
        if (isFirstWin || performance.DurationInSecs < run.BestPlayDuration)
            run.BestPlayDuration = performance.DurationInSecs;
        run.Stars = std::max(run.Stars, performance.Stars);
        Tell(updates->UpdatedLevelRunInfos, run);

        auto& campaign = campaigns[level->CampaignId];
        if (PlaceOf(levelId, level->CampaignId) != campaign.HighestLevelUnlocked) return reply;
        campaign.HighestLevelUnlocked++;
        Tell(updates->UpdatedCampaigns, campaign);
        return reply;
    }

    // Teams.

    GetTeamsResponseT Answer(const GetTeamsRequestT&)
    {
        TellAll(updates->UpdatedTeams, teams);
        return {};
    }

    SetTeamResponseT Answer(const SetTeamRequestT& request)
    {
        const std::string id =
            request.TeamId.Str().empty() ? "team_" + std::to_string(++lastNewTeam) : request.TeamId.Str();
        auto& team = teams[id];
        team = {.Id = id, .Name = request.Name, .TeamSlot = request.TeamSlot, .HeroUniqueIds = request.HeroUniqueIds};
        Tell(updates->UpdatedTeams, team);
        return {};
    }

    RemoveTeamResponseT Answer(const RemoveTeamRequestT& request)
    {
        if (!teams.erase(request.TeamId)) return {.Result = RemoveTeamResult::ErrorUnknownTeam};
        updates->RemovedTeams = {request.TeamId};
        return {};
    }

    // Tutorials.

    GetTutorialRecordsResponseT Answer(const GetTutorialRecordsRequestT&)
    {
        GetTutorialRecordsResponseT reply;
        for (const auto& [id, times] : tutorials)
        {
            reply.TutorialIds.push_back(id);
            reply.TimesPlayed.push_back(times);
            reply.Completed.push_back(true);
        }
        return reply;
    }

    EndTutorialRecordResponseT Answer(const EndTutorialRecordRequestT& request)
    {
        tutorials[request.TutorialId]++;
        return {};
    }

    // Quests.

    template <class T>
    T NextResets() const
    {
        const DateTime today = Now().Date();
        const DateTime monday((Week(today) + 1) * 7 * TimeSpan::TicksPerDay, TimeKind::Utc);
        const DateTime month = (today - TimeSpan::FromDays(today.Day() - 1)).AddMonths(1);
        T reply;
        reply.NextDailyReset = (today + TimeSpan::FromDays(1)).FileTime();
        reply.NextWeeklyReset = monday.FileTime();
        reply.NextMonthlyReset = month.FileTime();
        return reply;
    }

    QuestsInitResponseT Answer(const QuestsInitRequestT&)
    {
        TellAll(updates->UpdatedQuests, quests);
        updates->CollectedQuests.assign(collectedQuests.begin(), collectedQuests.end());
        return NextResets<QuestsInitResponseT>();
    }

    CalculateQuestResetTimersResponseT Answer(const CalculateQuestResetTimersRequestT&)
    {
        return NextResets<CalculateQuestResetTimersResponseT>();
    }

    void SetProgress(const std::string& quest, int progress)
    {
        quests[quest] = {.Id = quest, .Progress = progress};
        Tell(updates->UpdatedQuests, quests[quest]);
    }

    StartQuestsResponseT Answer(const StartQuestsRequestT& request)
    {
        for (const Text& quest : request.QuestIds)
            if (!quests.contains(quest) && !collectedQuests.contains(quest)) SetProgress(quest, 0);
        return {};
    }

    ProgressQuestsResponseT Answer(const ProgressQuestsRequestT& request)
    {
        for (std::size_t i = 0; i < std::min(request.QuestIds.size(), request.Progress.size()); i++)
            if (quests.contains(request.QuestIds[i])) SetProgress(request.QuestIds[i], request.Progress[i]);
        return {};
    }

    CompleteQuestResult Complete(const std::string& id, Rewards& rewards)
    {
        const auto* row = gameData.GetItem<SO_QuestData>(id);
        const auto quest = quests.find(id);
        if (!row || quest == quests.end()) return CompleteQuestResult::ErrorUnknownQuest;
        if (quest->second.Progress < row->ObjectiveValue) return CompleteQuestResult::ErrorRequirementsNotMet;
        Give(row->Reward, rewards);
        if (row->Repeatable > 0)
        {
            SetProgress(id, 0);
            return CompleteQuestResult::Success;
        }
        quests.erase(quest);
        collectedQuests.insert(id);
        updates->CollectedQuests.push_back(id);
        return CompleteQuestResult::Success;
    }

    CompleteQuestResponseT Answer(const CompleteQuestRequestT& request)
    {
        CompleteQuestResponseT reply;
        reply.QuestId = request.QuestId;
        reply.Result = Complete(request.QuestId, reply.Rewards);
        return reply;
    }

    CompleteQuestsResponseT Answer(const CompleteQuestsRequestT& request)
    {
        CompleteQuestsResponseT reply;
        for (const Text& quest : request.QuestIds)
            if (Complete(quest, reply.Rewards) == CompleteQuestResult::Success)
                reply.CompletedQuestIds.push_back(quest);
        return reply;
    }

    // The shop. It sells what has no timespan.

    const data::StoreOfferDataT* Offer(std::string_view id) const
    {
        const auto* offer = rows.GetItem<SO_StoreOfferData>(id);
        return offer && offer->Timespans.empty() ? offer : nullptr;
    }

    template <class T>
    T Offers() const
    {
        T reply;
        for (const std::string_view id : gameData.GetResource<SO_StoreOfferData>()->GetKeys())
        {
            if (!Offer(id)) continue;
            const auto purchase = purchases.find(std::string(id));
            Tell(reply.Offers, purchase == purchases.end() ? StoreOfferPurchaseInfoT{.Id = id} : purchase->second);
            reply.TimespanIds.push_back("");
        }
        reply.LifetimePurchasedOfferIds.assign(everPurchased.begin(), everPurchased.end());
        return reply;
    }

    StoreInitResponseT Answer(const StoreInitRequestT&) { return Offers<StoreInitResponseT>(); }
    GetActiveShopOffersResponseT Answer(const GetActiveShopOffersRequestT&)
    {
        return Offers<GetActiveShopOffersResponseT>();
    }

    TryPurchaseResponseT Answer(const TryPurchaseRequestT& request)
    {
        TryPurchaseResponseT reply;
        const auto* offer = Offer(request.OfferId);
        const auto before = purchases.find(request.OfferId);
        const int times = before == purchases.end() ? 0 : before->second.TimesPurchased;
        if (!offer || (offer->MaxNumPurchases > 0 && times >= offer->MaxNumPurchases))
            reply.Result = PurchaseResult::UnknownOffer;
        else if (!Pay(offer->Price))
            reply.Result = PurchaseResult::NotEnoughCurrency;
        if (reply.Result != PurchaseResult::Success) return reply;

        Give(offer->Items, reply.Rewards);
        purchases[request.OfferId] = {
            .Id = request.OfferId, .TimesPurchased = times + 1, .LastPurchaseTime = FileTimeText(Now())};
        reply.WasFirstPurchase = everPurchased.empty();
        everPurchased.insert(request.OfferId);
        return reply;
    }

    // The developer's menu.

    DebugResponseT Answer(const DebugGiveCurrencyRequestT& request)
    {
        if (!request.CurrencyRecord) return {};
        Add(request.CurrencyRecord->CurrencyId, request.CurrencyRecord->Quantity);
        return {.Success = true};
    }

    DebugResponseT Answer(const DebugSetTimeOffsetRequestT& request)
    {
        account.TimeOffsetDays = request.Days;
        account.TimeOffsetHours = request.Hours;
        account.TimeOffsetMinutes = request.Minutes;
        AccountChanged();
        return {.Success = true};
    }
};

SamplePlayer::SamplePlayer(const IGameDataProvider& gameData) : _state(std::make_unique<State>(gameData)) {}

SamplePlayer::~SamplePlayer() = default;

ResponseT SamplePlayer::Answer(const RequestT& request)
{
    ResponseT response;
    response.RequestId = request.RequestId;
    response.Updates = _state->updates = std::make_shared<UpdatesT>();
    response.Updates->InventoryLevel = -1; // unchanged
    const auto handler = _state->handlers.find(request.MessageType);
    if (handler == _state->handlers.end())
        State::AnswerUnknown(request.MessageType, response);
    else
        handler->second(request, response);
    return response;
}

void SamplePlayer::PlanMaintenance(DateTime begin, DateTime end)
{
    _state->maintenance = {.PlannedMaintenance = true, .BeginTime = begin.UnixSeconds(), .EndTime = end.UnixSeconds()};
}
