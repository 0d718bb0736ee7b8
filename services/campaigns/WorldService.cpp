#include "services/campaigns/WorldService.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "engine/device/Preferences.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/GameDefs.h"
#include "services/account/AccountService.h"
#include "services/account/PlayerMemory.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include <algorithm>
#include <climits>

using namespace gamemsg;

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

ReadOnlyLevelRunInfo::ReadOnlyLevelRunInfo(const LevelRunInfoT& record)
    : _stars(record.Stars), _bestPlayDuration(record.BestPlayDuration)
{
}

WorldService::WorldService()
{
    net::SessionExpired::RegisterListener<&WorldService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&WorldService::OnNewSession>(this);
    net::CampaignProgressUpdated::RegisterListener<&WorldService::OnCampaignProgressUpdated>(this);
    net::LevelRunInfoUpdated::RegisterListener<&WorldService::OnLevelRunUpdated>(this);
}

// --- What is open

int WorldService::GetCampaignProgress(std::string_view campaignId) const
{
    const auto progress = _campaignProgresses.find(campaignId);
    return progress == _campaignProgresses.end() ? -1 : progress->second;
}

const data::CampaignDataT* WorldService::FindUnlockedCampaign(std::string_view campaignId, int level) const
{
    const auto* campaign = Level::GetCampaignData(campaignId);
    if (!campaign || GetCampaignProgress(campaignId) < level) return nullptr;
    if (campaign->Category == data::LevelCategory::Dungeon && Level::IsDungeonLocked()) return nullptr;
    return The<ConditionsChecker>().HasMetAllConditions(campaign->UnlockConditions.Str(), true) ? campaign : nullptr;
}

bool WorldService::IsOpenNow(const data::CampaignDataT& campaign) const
{
    return campaign.Timespan.empty() || IgnoresSchedules(campaign.Category) ||
           GetDungeonPassExpireTime(campaign.Id.Str()) >= TimeService::UTCNow() ||
           TimeSpanHelper::IsAnyTimespanActive(campaign.Timespan);
}

bool WorldService::IgnoresSchedules(data::LevelCategory category) const
{
    if (_ignoresSchedules) return true;
    const TimeSpan hours = TimeSpan::FromHours(SO_GameDefs::Current().ALL_DUNGEONS_UNLOCKED_FOR_NEW_ACCOUNT_HOURS);
    DateTime created;
    return category == data::LevelCategory::Dungeon && The<AccountService>().TryParseAccountCreationDateTime(created) &&
           created + hours > TimeService::UTCNow();
}

bool WorldService::IsCampaignLevelAvailable(std::string_view campaignId, int level) const
{
    const auto* campaign = FindUnlockedCampaign(campaignId, level);
    return campaign && IsOpenNow(*campaign);
}

bool WorldService::IsCampaignLevelAvailable(const data::LevelDataT& level) const
{
    return IsCampaignLevelAvailable(level.CampaignId.Str(), Level::GetLevelIndex(level));
}

bool WorldService::IsCampaignLevelUnlocked(std::string_view campaignId, int level) const
{
    if (!FindUnlockedCampaign(campaignId, level)) return false;
    const auto* row = Level::TryGetLevelAtIndex(campaignId, level, true);
    return !row || !row->Locked;
}

bool WorldService::IsCampaignCompleted(std::string_view campaignId) const
{
    const auto levels = Level::GetLevelIds(campaignId);
    return !levels.empty() && GetCampaignProgress(campaignId) == std::ssize(levels);
}

bool WorldService::IsLevelUnlocked(std::string_view levelId) const
{
    const auto* level = Level::GetLevelData(levelId);
    return level && !level->Locked && IsCampaignLevelAvailable(*level);
}

bool WorldService::IsLevelCompleted(std::string_view levelId) const
{
    const auto* level = Level::GetLevelData(levelId);
    const int index = level ? Level::GetLevelIndex(*level) : -1;
    return index >= 0 && index < GetCampaignProgress(level->CampaignId.Str());
}

bool WorldService::IsFirstLevelCompleted()
{
    return The<WorldService>().IsLevelCompleted(SO_GameDefs::Current().firstLevelId);
}

void WorldService::OnCampaignProgressUpdated(std::vector<std::shared_ptr<CampaignProgressT>>& progresses)
{
    for (const auto& progress : progresses) _campaignProgresses[progress->Id] = progress->HighestLevelUnlocked;
    CampaignProgressChanged::Fire();
}

// --- Stars

void WorldService::OnLevelRunUpdated(std::vector<std::shared_ptr<LevelRunInfoT>>& runs)
{
    for (const auto& run : runs) _levelRunInfos[run->Id] = ReadOnlyLevelRunInfo(*run);
}

Task<WorldService::RunInfos> WorldService::GetLevelRunInfo(LevelIds levelIds)
{
    Texts unknown;
    std::vector<Task<>> fetches; // also fetches that somebody else has begun
    for (const std::string& id : levelIds)
        if (const auto fetch = _fetchingLevelRunInfos.find(id); fetch != _fetchingLevelRunInfos.end())
            fetches.push_back(fetch->second);
        else if (!_levelRunInfos.contains(id))
            unknown.push_back(id);
    if (!unknown.empty())
    {
        const Task<> fetch = fetches.emplace_back(FetchLevelRunInfos(unknown));
        if (fetch.IsRunning())
            for (const Text& id : unknown) _fetchingLevelRunInfos.insert_or_assign(id, fetch);
    }
    for (const Task<>& fetch : fetches) co_await WhenAny(fetch); // goes on even if the fetch failed

    RunInfos infos;
    for (const std::string& id : levelIds)
    {
        const auto info = _levelRunInfos.find(id);
        infos.push_back(info == _levelRunInfos.end() ? ReadOnlyLevelRunInfo() : info->second);
    }
    co_return infos;
}

// Remembers only what a reply says. After a failure, the next caller asks again.
Task<> WorldService::FetchLevelRunInfos(Texts levelIds)
{
    struct Forget
    {
        ById<Task<>>& fetches;
        const Texts& ids;
        ~Forget()
        {
            for (const Text& id : ids) fetches.erase(id);
        }
    } const forget{_fetchingLevelRunInfos, levelIds};

    auto reply = co_await Server().GetLevelRunsData(levelIds);
    if (!reply) reply = co_await Server().GetLevelRunsData(levelIds); // retry: the connection may be back
    if (!reply) co_return;
    OnLevelRunUpdated(reply->LevelRunInfos);
    for (const Text& id : levelIds) _levelRunInfos.try_emplace(id); // those missing in the reply were never played
}

Task<int> WorldService::GetStarsForCampaign(std::string campaignId)
{
    int stars = 0;
    for (const auto& info : co_await GetLevelRunInfo(Level::GetLevelIds(campaignId)))
        stars += std::max(0, info.GetStars());
    co_return stars;
}

int WorldService::GetMaxStarsForCampaign(std::string_view campaignId) const
{
    return 3 * static_cast<int>(Level::GetVisibleLevels(campaignId).size());
}

bool WorldService::IsStarRewardClaimed(std::string_view rewardId) const
{
    return std::ranges::any_of(_starRewards, [&](const auto& group) { return group.second.contains(rewardId); });
}

std::string WorldService::GetActiveStarRewardsGroup(data::LevelCategory category, data::Difficulty difficulty) const
{
    const auto rows = ChapterStarReward::GetSortedStarRewardsData(category, difficulty);
    if (rows.empty())
        Logger::Warning("No valid star rewards data for Category and Difficulty", Owner::Tag9,
                        {{"category", data::EnumNameLevelCategory(category)},
                         {"difficulty", data::EnumNameDifficulty(difficulty)}});
    int lastCompleted = INT_MIN;
    for (const auto& [id, claimed] : _starRewards)
    {
        const auto group = ChapterStarReward::GetStarRewardsDataForGroup(id);
        if (group.empty() || group.front()->Category != category || group.front()->Difficulty != difficulty) continue;
        if (group.size() > claimed.size()) return id;
        lastCompleted = std::max(lastCompleted, group.back()->DisplayOrder);
    }
    const auto next = std::ranges::find_if(rows, [&](const auto* row) { return row->DisplayOrder > lastCompleted; });
    return next == rows.end() ? "" : (*next)->GroupId.Str();
}

void WorldService::SetStarRewards(const std::vector<std::shared_ptr<StarRewardsInfoT>>& groups)
{
    _starRewards.clear();
    for (const auto& group : groups)
        _starRewards[group->GroupId] = {group->RewardsCollected.begin(), group->RewardsCollected.end()};
}

Reply<ClaimChapterStarRewardsResponseT> WorldService::ClaimStarReward(std::string rewardId)
{
    const auto reply = co_await Server().ClaimChapterStarRewards(rewardId);
    if (reply->Result == ClaimChapterStarRewardsResult::Success)
        SetStarRewards((co_await Server().GetChapterStarRewardsData())->StarRewardsInfos);
    co_return reply;
}

// --- Dungeon passes

DateTime WorldService::GetDungeonPassExpireTime(std::string_view campaignId) const
{
    const auto pass = _dungeonPasses.find(campaignId);
    return pass == _dungeonPasses.end() ? DateTime() : pass->second;
}

void WorldService::AddDungeonPass(const DungeonPassT& pass)
{
    std::int64_t time = 0;
    if (StandardParser::ParseLong(pass.ExpireUtc, time))
        _dungeonPasses[pass.CampaignId] = DateTime::FromFileTime(time);
    else
        Logger::Error("Could not parse dungeon pass time", Owner::Tag9,
                      {{"campaign", pass.CampaignId}, {"time", pass.ExpireUtc}});
}

Task<BuyDungeonPassResult> WorldService::BuyDungeonPass(std::string campaignId)
{
    const auto reply = co_await Server().BuyDungeonPass(campaignId);
    if (reply->Result == BuyDungeonPassResult::Success && reply->DungeonPass) AddDungeonPass(*reply->DungeonPass);
    co_return reply->Result;
}

// --- Battles, and the teams for them

Reply<StartBattleResponseT> WorldService::StartBattle(std::string levelId, bool isAuto,
                                                      std::vector<HeroUniqueId> heroUniqueIds)
{
    PlayerMemory::Preferences().Set("last_level_played", levelId);
    PlayerMemory::Preferences().Save();
    return Server().StartBattle(levelId, isAuto, heroUniqueIds);
}

Reply<EndBattleResponseT> WorldService::EndBattle(const std::string& battleId, const std::string& playerId,
                                                  const sim::BattleLog& log)
{
    return Server().EndBattle(battleId, playerId, log);
}

std::shared_ptr<const TeamInstance> WorldService::GetLastManualPlayTeam(std::string_view levelId,
                                                                        std::string_view campaignId) const
{
    const auto& heroes = The<HeroService>();
    const auto find = [&](std::string_view teamId) {
        const TeamRecord team = heroes.GetTeam(teamId);
        return Hero::IsAutoPlayTeam(team.get()) ? nullptr : team;
    };
    for (const std::string_view place : {levelId, campaignId})
        if (const auto last = _levelsLastTeams.find(place); last != _levelsLastTeams.end())
            if (const TeamRecord team = find(last->second)) return team;
    return find(_lastPveTeamUsedId);
}

void WorldService::SetLastTeamUsedInfo(const std::string& teamId, const std::string& levelId,
                                       const std::string& campaignId, bool isPvpTeam)
{
    _levelsLastTeams[levelId] = _levelsLastTeams[campaignId] = teamId;
    if (!isPvpTeam) _lastPveTeamUsedId = teamId;
    Server().SetLastTeamUsedInfo(teamId, levelId, campaignId);
}

static const PlayerMemory lastLevels{"last_level_"};

std::optional<std::string> WorldService::GetLastLevelPlayed()
{
    return PlayerMemory::Preferences().Text("last_level_played");
}

int WorldService::GetLastLevelUnlockedInCampaign(const std::string& campaignId)
{
    return PlayerMemory::Preferences().Integer("last_level_unlocked_" + campaignId).value_or(-1);
}

void WorldService::SetLastLevelUnlockedInCampaign(const std::string& campaignId, int level)
{
    PlayerMemory::Preferences().Set("last_level_unlocked_" + campaignId, level);
}

void WorldService::StoreMultiplayerInfo(std::string levelId, std::string teamId, bool isBotMatch)
{
    const TeamRecord team = The<HeroService>().GetTeam(teamId);
    _multiplayerInfo = {isBotMatch, std::move(levelId), std::move(teamId),
                        team ? team->HeroUniqueIds : HeroUniqueIds()};
}

// --- The session

Task<TaskResult> WorldService::LoadWorld(Ref<net::ServerCommunicator> server)
{
    co_await InitWorld(server, true);
    co_return TaskResult::Success();
}

// The reply's updates bring progress and level runs: see OnCampaignProgressUpdated and OnLevelRunUpdated.
Task<> WorldService::InitWorld(Ref<net::ServerCommunicator> server, bool endPreviousBattles)
{
    _serverInit = false;
    const auto reply = co_await server->WorldInit(endPreviousBattles);
    for (const auto& last : reply->LevelsLastTeams) _levelsLastTeams[last->TeamType] = last->TeamId;
    _lastPveTeamUsedId = reply->LastTeamId;
    SetStarRewards(reply->StarRewardsInfos);
    for (const auto& pass : reply->DungeonPasses) AddDungeonPass(*pass);
    _serverInit = true;
    _init.Tell();
}

Task<> WorldService::AwaitInit()
{
    while (!_serverInit) co_await _init.Next();
}

void WorldService::OnSessionExpired()
{
    _serverInit = false;
    _campaignProgresses.clear();
    _levelsLastTeams.clear();
    _levelRunInfos.clear();
    _starRewards.clear();
    _dungeonPasses.clear();
}

// Doesn't end previous battles, so that one that is being played goes on.
void WorldService::OnNewSession(net::ServerCommunicator& server)
{
    InitWorld(&server, false).Forget();
}

static const LoadsAtStart<&WorldService::LoadWorld> load{"WorldService-server"};

// --- Conditions

template <bool (WorldService::*Is)(std::string_view) const, bool Wanted>
static std::optional<bool> Holds(const Condition::Arguments& arguments)
{
    return (The<WorldService>().*Is)(arguments[0]) == Wanted;
}

static const Condition campaignCompleted{"is_level_type_completed", 1,
                                         &Holds<&WorldService::IsCampaignCompleted, true>};
static const Condition levelCompleted{"is_level_completed", 1, &Holds<&WorldService::IsLevelCompleted, true>};
static const Condition levelUncompleted{"is_level_uncompleted", 1, &Holds<&WorldService::IsLevelCompleted, false>};
