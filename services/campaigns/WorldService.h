#pragma once
// The player's progress in the world, and the start and end of battles there.
//
//     auto& world = The<WorldService>();
//     if (!world.IsLevelUnlocked("level_1_2")) ...
//     const auto battle = co_await world.StartBattle("level_1_2", false, team->HeroUniqueIds);
//     if (battle->Result != gamemsg::StartBattleResult::Started) ...
//
// A level given as a number is its place in the campaign, from 0. While a session is renewed, no progress is known; a
// running battle goes on with the data that it has.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Event.h"
#include "net/ServerRequests.h"
#include "services/GameService.h"
#include <map>
#include <set>

struct TeamInstance;

namespace data
{
struct CampaignDataT;
struct LevelDataT;
} // namespace data

namespace gamemsg
{
enum class BuyDungeonPassResult : std::int8_t;
struct CampaignProgressT;
struct DungeonPassT;
struct EndBattleResponseT;
struct LevelRunInfoT;
struct StarRewardsInfoT;
struct StartBattleResponseT;
} // namespace gamemsg

namespace sim
{
struct BattleLog;
}

// Fired when the player has progressed in a campaign, after this service was updated.
struct CampaignProgressChanged : Event<CampaignProgressChanged>
{
};

// The player's results in a level so far.
class ReadOnlyLevelRunInfo
{
  public:
    ReadOnlyLevelRunInfo() = default; // of a level that was never played
    explicit ReadOnlyLevelRunInfo(const gamemsg::LevelRunInfoT& record);

    int GetStars() const { return _stars; }
    // -1 s if there is none.
    TimeSpan GetBestPlayDuration() const { return TimeSpan::FromSeconds(_bestPlayDuration); }

  private:
    int _stars = 0;
    int _bestPlayDuration = -1;
};

// The match between players that is being started.
struct MultiplayerStateInfo
{
    bool isBotMatch = false;
    std::string levelId;
    std::string teamId;
    std::vector<HeroUniqueId> heroUniqueIds;
};

class WorldService : public GameService
{
  public:
    using LevelIds = std::vector<std::string>;
    using RunInfos = std::vector<ReadOnlyLevelRunInfo>;

    WorldService();

    bool IsInited() const { return _serverInit; }
    Task<> AwaitInit(); // ends when the progress is known

    // Returns the number of completed levels, which is also the index of the next one; -1 without progress.
    int GetCampaignProgress(std::string_view campaignId) const;

    // Available: the player has reached the level, and its campaign is open now. Unlocked: the player has reached it,
    // and game data don't lock it. IsLevelUnlocked checks all of this.
    bool IsCampaignAvailable(std::string_view campaignId) const { return IsCampaignLevelAvailable(campaignId, 0); }
    bool IsCampaignUnlocked(std::string_view campaignId) const { return IsCampaignLevelUnlocked(campaignId, 0); }
    bool IsCampaignLevelAvailable(std::string_view campaignId, int level) const;
    bool IsCampaignLevelAvailable(const data::LevelDataT& level) const;
    bool IsCampaignLevelUnlocked(std::string_view campaignId, int level) const;
    bool IsCampaignCompleted(std::string_view campaignId) const;
    bool IsLevelUnlocked(std::string_view levelId) const;
    bool IsLevelCompleted(std::string_view levelId) const;
    static bool IsFirstLevelCompleted(); // also false while that isn't known

    // Returns whether all days are open: for dungeons in an account's first hours, or if a developer has said so.
    bool IgnoresSchedules(data::LevelCategory category = data::LevelCategory::Dungeon) const;
    void SetIgnoresSchedules(bool ignores) { _ignoresSchedules = ignores; }

    // Returns one record for each level, in the same order.
    Task<RunInfos> GetLevelRunInfo(LevelIds levelIds);
    Task<int> GetStarsForCampaign(std::string campaignId);
    int GetMaxStarsForCampaign(std::string_view campaignId) const;

    bool IsStarRewardClaimed(std::string_view rewardId) const;
    // Returns the player's current group of SO_StarRewardsData; empty after the last.
    std::string GetActiveStarRewardsGroup(data::LevelCategory category, data::Difficulty difficulty) const;
    gamemsg::Reply<gamemsg::ClaimChapterStarRewardsResponseT> ClaimStarReward(std::string rewardId);

    DateTime GetDungeonPassExpireTime(std::string_view campaignId) const; // DateTime() without a pass
    Task<gamemsg::BuyDungeonPassResult> BuyDungeonPass(std::string campaignId);

    gamemsg::Reply<gamemsg::StartBattleResponseT> StartBattle(std::string levelId, bool isAuto,
                                                              std::vector<HeroUniqueId> heroUniqueIds);
    // `playerId` is the id with which the battle was loaded.
    gamemsg::Reply<gamemsg::EndBattleResponseT> EndBattle(const std::string& battleId, const std::string& playerId,
                                                          const sim::BattleLog& log);

    // Returns the last team that was used manually in the level, else in the campaign, else anywhere except in PvP.
    std::shared_ptr<const TeamInstance> GetLastManualPlayTeam(std::string_view levelId,
                                                              std::string_view campaignId) const;
    void SetLastTeamUsedInfo(const std::string& teamId, const std::string& levelId, const std::string& campaignId,
                             bool isPvpTeam);

    // Remembered on this device.
    static std::optional<std::string> GetLastLevelPlayed();
    static int GetLastLevelUnlockedInCampaign(const std::string& campaignId); // as it was last shown; -1 if never
    static void SetLastLevelUnlockedInCampaign(const std::string& campaignId, int level);

    void StoreMultiplayerInfo(std::string levelId, std::string teamId, bool isBotMatch);
    const MultiplayerStateInfo& GetMultiplayerInfo() const { return _multiplayerInfo; }

    Task<TaskResult> LoadWorld(Ref<net::ServerCommunicator> server);

  private:
    void OnCampaignProgressUpdated(std::vector<std::shared_ptr<gamemsg::CampaignProgressT>>& progresses);
    void OnLevelRunUpdated(std::vector<std::shared_ptr<gamemsg::LevelRunInfoT>>& runs);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);

    Task<> InitWorld(Ref<net::ServerCommunicator> server, bool endPreviousBattles);
    Task<> FetchLevelRunInfos(gamemsg::Texts levelIds);
    void SetStarRewards(const std::vector<std::shared_ptr<gamemsg::StarRewardsInfoT>>& groups);
    void AddDungeonPass(const gamemsg::DungeonPassT& pass);
    const data::CampaignDataT* FindUnlockedCampaign(std::string_view campaignId, int level) const;
    bool IsOpenNow(const data::CampaignDataT& campaign) const;

    template <class T>
    using ById = std::map<std::string, T, std::less<>>;

    ById<int> _campaignProgresses;
    ById<std::string> _levelsLastTeams; // by level and by campaign
    ById<ReadOnlyLevelRunInfo> _levelRunInfos;
    ById<Task<>> _fetchingLevelRunInfos;
    ById<std::set<std::string, std::less<>>> _starRewards; // the rewards that the player has, by group
    ById<DateTime> _dungeonPasses;                         // the ends of the passes, by campaign
    std::string _lastPveTeamUsedId;
    bool _serverInit = false;
    Change _init;
    bool _ignoresSchedules = false;
    MultiplayerStateInfo _multiplayerInfo;
};
