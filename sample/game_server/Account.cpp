// Login, the account, its energies, and the daily, weekly and monthly resets.
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/profile_generated.h"
#include "sample/game_server/SamplePlayer.h"
#include <cmath>

using namespace gamemsg;

namespace
{
struct Logins
{
    bool isFirst = true;
};

struct Account
{
    SamplePlayer& player;
    AccountDetailsT& account = player.account;

    LoginResponseT Answer(const LoginRequestT& request)
    {
        LoginResponseT reply{.Success = true, .SessionId = "sample_session"};
        reply.GameDataMatches = request.GameDataVersion == player.constants.GetGameDataVersion();
        reply.IsNewAccount = std::exchange(player.Of<Logins>().isFirst, false);
        player.SettleMatches();
        return reply;
    }

    PingResponseT Answer(const PingRequestT&) { return {.TimeStamp = FileTimeText(DateTime::UtcNow())}; }
    SessionUpdatedResponseT Answer(const SessionUpdatedRequestT&) { return {.Success = true}; }
    CheckPlannedMaintenanceResponseT Answer(const CheckPlannedMaintenanceRequestT&) { return player.maintenance; }
    EnsureNftWalletResponseT Answer(const EnsureNftWalletRequestT&) { return {.Success = true}; }

    GetABTestGroupsResponseT Answer(const GetABTestGroupsRequestT&)
    {
        GetABTestGroupsResponseT reply;
        reply.Success = true;
        const auto& tests = *player.gameData.GetResource<SO_AbTestsData>();
        for (const std::string_view id : tests.GetKeys())
        {
            const auto& groups = *tests.GetItem(id);
            if (groups.empty()) continue;
            const auto chosen = player.groups.chosen.find(std::string(id));
            const auto& group = chosen == player.groups.chosen.end() ? groups.front() : *chosen->second;
            reply.TestGroups.push_back(
                std::make_shared<ABTestGroupT>(ABTestGroupT{.TestId = id, .GroupId = group.GroupId}));
        }
        return reply;
    }

    GetCurrenciesResponseT Answer(const GetCurrenciesRequestT&)
    {
        TellAll(player.updates->UpdatedCurrencies, player.wallet);
        return {};
    }

    AddAccountSeenEntityResponseT Answer(const AddAccountSeenEntityRequestT& request)
    {
        for (const Text& entity : request.Entities)
            if (!Contains(player.seen, entity)) player.seen.push_back(entity);
        player.updates->UpdatedSeenEntities = request.Entities;
        return {};
    }

    LevelUpAccountResponseT Answer(const LevelUpAccountRequestT&)
    {
        const auto* next = player.LevelRow(account.Level + 1);
        if (!next) return {.Result = LevelUpAccountResult::ErrorAtMaxLevel};
        if (!player.Pay({{"account_xp_currency", next->AccountXP}}))
            return {.Result = LevelUpAccountResult::ErrorDidNotLevelUp};
        account.Level++;
        player.Count(data::QuestObjective::AccountLevel);
        player.AccountChanged();
        player.OpenCampaigns();
        Rewards given;
        player.Give(ReadRewards(next->Rewards), given);
        return {.Result = LevelUpAccountResult::Success};
    }

    void Regenerate(const std::string& currency, Text& lastTime, float hours, int cap)
    {
        const DateTime now = player.Now();
        const TimeSpan period = TimeSpan::FromSeconds(std::ceil(hours * 3600));
        const DateTime last = std::min(ReadFileTime(lastTime), now); // the clock may have been set back
        const std::int64_t steps = (now - last).Ticks() / period.Ticks();
        lastTime = FileTimeText(last + TimeSpan(steps * period.Ticks()));
        player.AccountChanged();
        const auto missing = std::max(cap - player.Balance(currency), 0);
        if (const auto gained = std::min<std::int64_t>(steps, missing)) player.Add(currency, static_cast<int>(gained));
    }

    CheckEnergyRegenResponseT Answer(const CheckEnergyRegenRequestT&)
    {
        Regenerate("energy", account.LastEnergyRegenTime, player.constants.GetEnergyRegenTimeInHours(),
                   player.LevelRow(account.Level)->EnergyCap);
        return {.Success = true};
    }

    CheckPvpEnergyRegenResponseT Answer(const CheckPvpEnergyRegenRequestT&)
    {
        Regenerate("pvp_energy", account.LastPvpEnergyRegenTime, player.constants.GetPvpEnergyRegenTimeInHours(),
                   player.constants.PvPMaxEnergy());
        return {.Success = true};
    }

    CheckEquipEnergyRegenResponseT Answer(const CheckEquipEnergyRegenRequestT&)
    {
        Regenerate("equip_energy", account.LastEquipEnergyRegenTime, player.constants.GetEquipEnergyRegenTimeInHours(),
                   player.constants.MaxEquipEnergy());
        return {.Success = true};
    }

    CheckCampaignResetsResponseT Answer(const CheckCampaignResetsRequestT&)
    {
        using enum CheckCampaignResetsResult;
        const DateTime last = ReadFileTime(account.LastDailyResetTime), now = player.Now();
        auto result = last.Date() == now.Date() ? DidNotReset : ResetDaily;
        if (WeekOf(last) != WeekOf(now)) result = ResetDailyAndWeekly;
        if (last.Month() != now.Month() || last.Year() != now.Year()) result = ResetDailyWeeklyMonthly;
        account.LastDailyResetTime = FileTimeText(now);
        if (result != DidNotReset) player.Count(data::QuestObjective::PlayerLogin);
        player.AccountChanged();

        const SamplePlayer::Due due{.since = last,
                                    .day = result != DidNotReset,
                                    .week = WeekOf(last) != WeekOf(now), // months may begin in mid-week
                                    .month = result == ResetDailyWeeklyMonthly};
        for (const auto& reset : player.resets) reset(due);
        return {.Result = result};
    }

    SetAccountNameResponseT Answer(const SetAccountNameRequestT& request)
    {
        if (!player.Pay(ReadAmounts("username_change"))) return {.AccessToken = player.token};
        account.AccountName = request.AccountName;
        player.AccountChanged();
        return {.Success = true, .AccessToken = player.token};
    }

    SetAccountAvatarResponseT Answer(const SetAccountAvatarRequestT& request)
    {
        account.AccountAvatar = request.AccountAvatar;
        player.AccountChanged();
        return {.Success = true};
    }

    SetAccountPvpRegionResponseT Answer(const SetAccountPvpRegionRequestT& request)
    {
        account.PreferredPvpRegion = request.Region;
        account.PvpRegionPrefInited = true;
        player.AccountChanged();
        return {.Success = true};
    }

    SetUseActionCamsResponseT Answer(const SetUseActionCamsRequestT& request)
    {
        account.UseActionCams = request.UseActionCams;
        player.AccountChanged();
        return {};
    }

    SetLastAcceptedTermsVersionResponseT Answer(const SetLastAcceptedTermsVersionRequestT& request)
    {
        account.LastAcceptedTermsVersion = request.AcceptedVersion;
        player.AccountChanged();
        return {.Success = true};
    }

    LocalNotificationsAuthorizationResponseT Answer(const LocalNotificationsAuthorizationRequestT& request)
    {
        account.HasLocalNotificationsAuth = request.HasAuth;
        player.AccountChanged();
        return {.Success = true};
    }
};
} // namespace

static void LearnAccount(SamplePlayer& player)
{
    const Account account{player};
    player.LearnQuestions<LoginRequestT, PingRequestT, SessionUpdatedRequestT, CheckPlannedMaintenanceRequestT,
                          EnsureNftWalletRequestT, GetABTestGroupsRequestT>(account);
    player.LearnQuestions<GetCurrenciesRequestT, AddAccountSeenEntityRequestT, LevelUpAccountRequestT,
                          CheckEnergyRegenRequestT, CheckPvpEnergyRegenRequestT, CheckEquipEnergyRegenRequestT,
                          CheckCampaignResetsRequestT, LocalNotificationsAuthorizationRequestT>(account);
    player.Learn<SetAccountNameRequestT, SetAccountAvatarRequestT, SetAccountPvpRegionRequestT,
                 SetUseActionCamsRequestT, SetLastAcceptedTermsVersionRequestT>(account);
}

static const SampleFeature account(&LearnAccount);
