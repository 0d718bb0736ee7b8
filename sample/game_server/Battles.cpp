// Battles, and the recordings that auto-play repeats.
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Reflect.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

// A lost first try is refunded in full, a later one only half. A single ticket can't be halved: it is refunded unless
// the player lost by fighting. A lost auto-play is refunded in full, too: its recording once won, but a later version
// of the game may have other rules.
bool SamplePlayer::LoseBattle(const std::string& levelId, Rewards& given, Loss loss)
{
    const auto* level = rows.GetItem<SO_LevelData>(levelId);
    if (!level) return true;
    auto& run = runs[levelId];
    run.Id = levelId;
    run.Attempts++;
    run.FailedAttempts++;
    Tell(updates->UpdatedLevelRunInfos, run);
    bool isFree = true;
    for (const auto& [currency, amount] : ReadAmounts(level->Cost))
    {
        if (amount < 2 && loss == Loss::Fought) continue;
        const int back = run.Attempts == 1 || amount < 2 || loss == Loss::PlayedItself ? amount : amount / 2;
        isFree &= back == amount;
        Give(ReadRewards({Text("currency " + currency + " " + std::to_string(back))}), given);
        Count(data::QuestObjective::CurrencySpend, currency, -back);
    }
    return isFree;
}

void SamplePlayer::CountBattle(const data::LevelDataT& level, bool isWon)
{
    using enum data::QuestObjective;
    const auto* campaign = gameData.GetItem<SO_CampaignData>(level.CampaignId);
    const std::string category = ToText(campaign ? campaign->Category : data::LevelCategory::Test);
    Count(PlayLevel, level.Id);
    Count(PlayCategory, category);
    if (!isWon) return;
    Count(DefeatLevel, level.Id);
    Count(DefeatCategory, category);
}

namespace
{
struct BattleNumber
{
    int last = 0;
};

struct Battles
{
    SamplePlayer& player;

    // The level's index in its campaign; -1 if it isn't part of the campaign, such as a test level.
    int PlaceOf(const std::string& levelId, const std::string& campaign) const
    {
        const auto steps = player.rows.GetItemList<SO_CampaignLevelsData>(campaign);
        const auto step = std::ranges::find(steps, levelId, [](auto* one) { return one->Level.Str(); });
        return step == steps.end() ? -1 : static_cast<int>(step - steps.begin());
    }

    bool IsLocked(const std::string& levelId, const std::string& campaign) const
    {
        if (PlaceOf(levelId, campaign) < 0) return false;
        const auto progress = player.campaigns.find(campaign);
        if (progress == player.campaigns.end() || PlaceOf(levelId, campaign) > progress->second.HighestLevelUnlocked)
            return true;
        const auto* row = player.gameData.GetItem<SO_CampaignData>(campaign);
        const auto pass = player.dungeonPasses.find(campaign);
        return !player.IsOpen(row->Timespan) && (pass == player.dungeonPasses.end() || pass->second <= player.Now()) &&
               !(row->Category == data::LevelCategory::Dungeon && IsNewAccount());
    }

    // Whether it's the account's first day, on which all dungeons are open, as in the client's tunables.
    bool IsNewAccount() const
    {
        return player.Now() < ReadFileTime(player.account.AccountCreationDate) + TimeSpan::FromHours(24);
    }

    StartBattleResponseT Answer(const StartBattleRequestT& request)
    {
        using enum StartBattleResult;
        const auto* level = player.rows.GetItem<SO_LevelData>(request.LevelId);
        if (!level) return {.Result = ErrorLevelDoesNotExist};
        if (IsLocked(request.LevelId, level->CampaignId)) return {.Result = ErrorLevelLocked};
        if (!AreDifferent(request.HeroUniqueIds) ||
            !std::ranges::all_of(request.HeroUniqueIds, [&](const Text& hero) { return player.Hero(hero); }))
            return {.Result = ErrorHeroDoesNotExist};
        if (!player.Pay(ReadAmounts(level->Cost))) return {.Result = ErrorNotEnoughCurrency};
        const std::string battle = "battle_" + std::to_string(++player.Of<BattleNumber>().last);
        player.battles[battle] = request.LevelId;
        return {.Result = Started, .BattleId = battle};
    }

    EndBattleResponseT Answer(const EndBattleRequestT& request)
    {
        using enum RewardCategory;
        EndBattleResponseT reply;
        const auto battle = player.battles.extract(request.BattleId);
        const auto* level = battle.empty() ? nullptr : player.rows.GetItem<SO_LevelData>(battle.mapped());
        if (!level || !request.PerformanceInfo) // the level may have been removed meanwhile
        {
            reply.Result = EndBattleResult::ErrorUnknownBattle;
            return reply;
        }
        const std::string& levelId = battle.mapped();
        auto performance = *request.PerformanceInfo; // as reported by the client
        performance.Stars = std::clamp(performance.Stars, 0, 3);
        performance.DurationInSecs = std::max(performance.DurationInSecs, 0);
        player.CountBattle(*level, performance.Won);
        if (!performance.Won)
        {
            const bool playedItself =
                request.StartedAsAuto && !request.TookOverControl && player.autoPlayLogs.contains(levelId);
            player.LoseBattle(levelId, reply.Rewards,
                              playedItself ? SamplePlayer::Loss::PlayedItself : SamplePlayer::Loss::Fought);
            return reply;
        }
        auto& run = player.runs[levelId];
        run.Id = levelId;
        const bool isFirstWin = run.Attempts == run.FailedAttempts;
        run.Attempts++;

        const auto give = [&](const std::vector<Text>& rewards, RewardCategory category) {
            player.Give(ReadRewards(rewards), reply.Rewards, category);
        };
        if (isFirstWin) give(level->FirstClearRewards, FirstClear);
        if (run.Stars < 3 && performance.Stars >= 3) give(level->ThreeStarRewards, ThreeStar);
        give(level->RegularRewards, Regular);
        give(level->ExtraRewards, Extra);
        give(level->LimitedRewards, Limited);
        const auto& timespans = level->TimespanLimitedRewardsTimespanIds;
        for (std::size_t i = 0; i < std::min(timespans.size(), level->TimespanLimitedRewards.size()); i++)
            if (player.IsOpen({timespans[i]})) give({level->TimespanLimitedRewards[i]}, TimespanLimited);
        if (isFirstWin || performance.DurationInSecs < run.BestPlayDuration)
            run.BestPlayDuration = performance.DurationInSecs;
        player.Count(data::QuestObjective::EarnCombatStars, level->CampaignId,
                     std::max(performance.Stars - run.Stars, 0));
        run.Stars = std::max(run.Stars, performance.Stars);
        Tell(player.updates->UpdatedLevelRunInfos, run);

        const auto campaign = player.campaigns.find(level->CampaignId);
        if (campaign == player.campaigns.end() ||
            PlaceOf(levelId, level->CampaignId) != campaign->second.HighestLevelUnlocked)
            return reply;
        campaign->second.HighestLevelUnlocked++;
        Tell(player.updates->UpdatedCampaigns, campaign->second);
        player.OpenCampaigns();
        return reply;
    }

    bool IsLentBy(const std::string& levelId, const std::string& heroId) const
    {
        const auto level = LevelUtility::GetGameplayLevelData(levelId, player.rows, true);
        return level && std::ranges::any_of(level->LenderHeroIds(), [&](const Text& lent) {
                   return player.gameData.GetItem<SO_LenderHeroData>(lent)->HeroId == heroId;
               });
    }

    AutoPlayLogResponseT Answer(const SetAutoPlayLogRequestT& request)
    {
        const auto mayFight = [&](const auto& hero) {
            return player.Hero(hero->HeroUniqueId) || IsLentBy(request.LevelId, hero->Id);
        };
        if (!player.rows.GetItem<SO_LevelData>(request.LevelId) || !std::ranges::all_of(request.Heroes, mayFight))
            return {};
        TeamT team{.Id = "automatic_" + request.LevelId.Str(), .Name = request.LevelId, .TeamSlot = -1};
        for (const auto& hero : request.Heroes)
            if (player.Hero(hero->HeroUniqueId)) team.HeroUniqueIds.push_back(hero->HeroUniqueId);
        player.teams[team.Id] = team;
        Tell(player.updates->UpdatedTeams, team);

        AutoPlayLogResponseT& log = player.autoPlayLogs[request.LevelId];
        log.Success = true;
        log.LevelId = request.LevelId;
        log.Team = std::make_shared<TeamT>(team);
        log.Commands = request.Commands;
        log.Deaths = request.Deaths;
        log.HeroSnapshots = request.Heroes;
        log.RandomizationSeed = request.RandomizationSeed;
        log.WaveCompletionTimes = request.WaveCompletionTimes;
        return log;
    }

    AutoPlayLogResponseT Answer(const GetAutoPlayLogRequestT& request)
    {
        const auto log = player.autoPlayLogs.find(request.LevelId);
        return log == player.autoPlayLogs.end() ? AutoPlayLogResponseT() : log->second;
    }

    GetAllAutoLogStatusResponseT Answer(const GetAllAutoLogStatusRequestT&)
    {
        GetAllAutoLogStatusResponseT reply;
        for (const auto& [level, log] : player.autoPlayLogs)
        {
            const bool isComplete =
                std::ranges::all_of(log.Team->HeroUniqueIds, [&](const Text& hero) { return player.Hero(hero); });
            reply.Statuses.push_back(std::make_shared<AutoplayLevelStatusT>(
                AutoplayLevelStatusT{.LevelId = level, .HeroWasDeleted = !isComplete}));
        }
        return reply;
    }
};
} // namespace

static void LearnBattles(SamplePlayer& player)
{
    player.Learn<StartBattleRequestT, EndBattleRequestT, SetAutoPlayLogRequestT>(Battles{player});
    player.LearnQuestions<GetAutoPlayLogRequestT, GetAllAutoLogStatusRequestT>(Battles{player});
}

static const SampleFeature battles(&LearnBattles);
