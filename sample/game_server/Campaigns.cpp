// Campaigns, star rewards and dungeon passes.
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/navigation_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

bool SamplePlayer::HasCompleted(const std::string& level) const
{
    const auto* row = rows.GetItem<SO_LevelData>(level);
    const auto campaign = row ? campaigns.find(row->CampaignId) : campaigns.end();
    if (campaign == campaigns.end()) return false;
    const auto steps = rows.GetItemList<SO_CampaignLevelsData>(campaign->first);
    const auto step = std::ranges::find(steps, level, [](auto* one) { return one->Level.Str(); });
    return step != steps.end() && step - steps.begin() < campaign->second.HighestLevelUnlocked;
}

static bool IsFeatureUnlocked(SamplePlayer& player, const std::string& name)
{
    const auto& features = *player.gameData.GetResource<SO_UnlockFeaturesData>();
    return std::ranges::any_of(features.GetKeys(), [&](std::string_view key) {
        const auto& feature = *features.GetItem(key);
        return ToLower(data::EnumNameSystemId(static_cast<data::SystemId>(feature.SystemId))) == name &&
               (feature.UnlockLevel.Str().empty() || player.HasCompleted(feature.UnlockLevel)) &&
               player.Meets(feature.Conditions);
    });
}

bool SamplePlayer::Meets(const std::string& conditions, bool ifUnknown)
{
    return std::ranges::all_of(Split(ToLower(conditions), ",|"), [&](const std::string& condition) {
        const auto words = Split(condition, " ");
        const std::string name = words.empty() ? "" : words[0], what = words.size() > 1 ? words[1] : "";
        const auto isNamed = [&](const auto& hero) { return ToLower(hero.second.Id.Str()) == what; };
        const double age = (Now() - ReadFileTime(account.AccountCreationDate)).TotalSeconds();
        int number = 0;
        StandardParser::ParseInt(what, number);
        if (name == "is_level_completed") return HasCompleted(what);
        if (name == "is_level_uncompleted") return !HasCompleted(what);
        if (name == "is_feature_unlocked") return IsFeatureUnlocked(*this, what);
        if (name == "is_timespan_active") return isOpenForPlayer && IsOpen({Text(what)}); // unset early in construction
        if (name == "min_account_level") return account.Level >= number;
        if (name == "min_account_age") return age >= number;
        if (name == "max_account_age") return age <= number;
        if (name == "has_hero") return std::ranges::any_of(heroes, isNamed);
        if (name == "hero_is_unowned") return std::ranges::none_of(heroes, isNamed);
        if (name == "has_hero_count") return std::ssize(heroes) >= number;
        if (name == "has_purchased") return HasPurchased(what);
        if (name == "has_not_purchased") return !HasPurchased(what);
        if (!name.empty())
            Logger::Warning("The sample's server can't judge a condition", Owner::Default, {{"condition", condition}});
        return name.empty() || ifUnknown;
    });
}

bool SamplePlayer::IsShown(const std::vector<Text>& conditionsShow, const std::vector<Text>& conditionsHide)
{
    return std::ranges::all_of(conditionsShow, [this](const std::string& show) { return Meets(show); }) &&
           std::ranges::none_of(conditionsHide,
                                [this](const std::string& hide) { return !hide.empty() && Meets(hide); });
}

void SamplePlayer::OpenCampaigns()
{
    for (const std::string_view key : gameData.GetResource<SO_CampaignLevelsData>()->GetKeys())
    {
        const std::string id(key);
        if (campaigns.contains(id) || !Meets(gameData.GetItem<SO_CampaignData>(id)->UnlockConditions, true)) continue;
        campaigns[id] = {.Id = id};
        Tell(updates->UpdatedCampaigns, campaigns[id]);
    }
}

namespace
{
struct CampaignRecords
{
    ById<std::string> lastTeams; // by level and by campaign
    std::string lastTeam;
    std::set<std::string> starRewards;
};

struct Campaigns
{
    SamplePlayer& player;
    CampaignRecords& records = player.Of<CampaignRecords>();

    // Ends battles that were open when the game was closed: they are lost.
    void LoseOpenBattles()
    {
        Rewards given;
        for (const auto& [battle, level] : std::exchange(player.battles, {}))
            player.SendMail(player.LoseBattle(level, given, SamplePlayer::Loss::GameWasClosed) ? "mail_battle_left_free"
                                                                                               : "mail_battle_left");
    }

    WorldInitResponseT Answer(const WorldInitRequestT& request)
    {
        if (request.EndPreviousBattles) LoseOpenBattles();
        player.OpenCampaigns();
        TellAll(player.updates->UpdatedCampaigns, player.campaigns);
        TellAll(player.updates->UpdatedLevelRunInfos, player.runs);
        WorldInitResponseT reply;
        reply.LastTeamId = records.lastTeam;
        for (const auto& [place, team] : records.lastTeams)
            reply.LevelsLastTeams.push_back(
                std::make_shared<LastTeamUsedDataT>(LastTeamUsedDataT{.TeamType = place, .TeamId = team}));
        reply.StarRewardsInfos = CollectedStarRewards();
        for (const auto& [campaign, end] : player.dungeonPasses)
            reply.DungeonPasses.push_back(
                std::make_shared<DungeonPassT>(DungeonPassT{.CampaignId = campaign, .ExpireUtc = FileTimeText(end)}));
        return reply;
    }

    GetLevelRunInfoResponseT Answer(const GetLevelRunInfoRequestT& request)
    {
        GetLevelRunInfoResponseT reply;
        for (const Text& level : request.LevelIds)
            if (const auto run = player.runs.find(level); run != player.runs.end())
                Tell(reply.LevelRunInfos, run->second);
        return reply;
    }

    SetLastTeamUsedResponseT Answer(const SetLastTeamUsedRequestT& request)
    {
        records.lastTeams[request.LevelId] = records.lastTeams[request.CampaignId] = request.TeamId.Str();
        const auto* campaign = player.gameData.GetItem<SO_CampaignData>(request.CampaignId);
        if (!campaign || campaign->Category != data::LevelCategory::Pvp) records.lastTeam = request.TeamId.Str();
        return {};
    }

    std::vector<std::shared_ptr<StarRewardsInfoT>> CollectedStarRewards() const
    {
        ById<std::shared_ptr<StarRewardsInfoT>> groups;
        for (const std::string& id : records.starRewards)
        {
            const auto* row = player.gameData.GetItem<SO_StarRewardsData>(id);
            if (!row) continue;
            const Text& group = row->GroupId;
            auto& info = groups[group];
            if (!info) info = std::make_shared<StarRewardsInfoT>(StarRewardsInfoT{.GroupId = group});
            info->RewardsCollected.push_back(id);
        }
        std::vector<std::shared_ptr<StarRewardsInfoT>> infos;
        for (const auto& [id, info] : groups) infos.push_back(info);
        return infos;
    }

    GetChapterStarRewardsResponseT Answer(const GetChapterStarRewardsRequestT&)
    {
        GetChapterStarRewardsResponseT reply;
        reply.StarRewardsInfos = CollectedStarRewards();
        return reply;
    }

    int CountStars(data::LevelCategory category, data::Difficulty difficulty) const
    {
        int stars = 0;
        for (const auto& [level, run] : player.runs)
        {
            const auto* campaign =
                player.gameData.GetItem<SO_CampaignData>(player.rows.GetItem<SO_LevelData>(level)->CampaignId);
            if (campaign && campaign->Category == category && campaign->Difficulty == difficulty) stars += run.Stars;
        }
        return stars;
    }

    ClaimChapterStarRewardsResponseT Answer(const ClaimChapterStarRewardsRequestT& request)
    {
        using enum ClaimChapterStarRewardsResult;
        ClaimChapterStarRewardsResponseT reply;
        const auto* row = player.gameData.GetItem<SO_StarRewardsData>(request.RewardId);
        if (!row)
            reply.Result = ErrorInvalidIndex;
        else if (records.starRewards.contains(request.RewardId))
            reply.Result = ErrorAlreadyClaimed;
        else if (CountStars(row->Category, row->Difficulty) < row->StarObjective)
            reply.Result = ErrorInsufficentStars;
        if (reply.Result != Success) return reply;
        records.starRewards.insert(request.RewardId);
        player.Give(ReadRewards({row->Reward}), reply.Rewards);
        return reply;
    }

    // Reads minutes, hours and minutes, or days, hours and minutes: "45", "2:30", "1:2:30".
    static TimeSpan ReadDuration(const std::string& text)
    {
        std::vector<int> numbers;
        for (const std::string& part : Split(text, ":")) numbers.push_back(std::stoi(part));
        numbers.insert(numbers.begin(), 3 - numbers.size(), 0);
        return TimeSpan::FromMinutes((numbers[0] * 24 + numbers[1]) * 60 + numbers[2]);
    }

    BuyDungeonPassResponseT Answer(const BuyDungeonPassRequestT& request)
    {
        using enum BuyDungeonPassResult;
        BuyDungeonPassResponseT reply;
        const auto* campaign = player.gameData.GetItem<SO_CampaignData>(request.CampignId);
        const auto pass = player.dungeonPasses.find(request.CampignId);
        const bool hasPass = pass != player.dungeonPasses.end() && pass->second > player.Now();
        if (hasPass || (campaign && player.IsOpen(campaign->Timespan))) // it may have opened while the player decided
            reply.Result = ErrorPassAlreadyActive;
        else if (!campaign || campaign->UnlockDuration.Str().empty() || !player.Pay(ReadAmounts(campaign->UnlockCost)))
            reply.Result = ErrorInsufficentCurrency;
        if (reply.Result != Success) return reply;
        const DateTime end = player.Now() + ReadDuration(campaign->UnlockDuration);
        player.dungeonPasses[request.CampignId] = end;
        reply.DungeonPass = std::make_shared<DungeonPassT>(
            DungeonPassT{.CampaignId = request.CampignId, .ExpireUtc = FileTimeText(end)});
        return reply;
    }

    CheckForLevelUnlocksResponseT Answer(const CheckForLevelUnlocksRequestT&) { return {}; } // levels open at once
};
} // namespace

static void LearnCampaigns(SamplePlayer& player)
{
    player.Learn<ClaimChapterStarRewardsRequestT, BuyDungeonPassRequestT>(Campaigns{player});
    player.LearnQuestions<WorldInitRequestT, GetLevelRunInfoRequestT, SetLastTeamUsedRequestT,
                          GetChapterStarRewardsRequestT, CheckForLevelUnlocksRequestT>(Campaigns{player});
}

static const SampleFeature campaigns(&LearnCampaigns);
