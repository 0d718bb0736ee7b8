#pragma once
// How far the player has come in the world, and the battles that he starts and ends there.
//
//     auto& world = The<WorldService>();
//     if (!world.IsLevelUnlocked("level_1_2")) ...
//     const auto battle = co_await world.StartBattle("level_1_2", false, team->HeroUniqueIds);
//     if (battle->Result != gamemsg::StartBattleResult::Started) ...
//
// A level is known by its place in its campaign, from 0 on. While a session is renewed, no progress is known; a battle
// goes on with what it has.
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

// The player has come further in a campaign, and the service knows it.
struct CampaignProgressChanged : Event<CampaignProgressChanged>
{
};

// How the player has done in a level so far.
class ReadOnlyLevelRunInfo
{
  public:
    ReadOnlyLevelRunInfo() = default; // of a level that was never played
    explicit ReadOnlyLevelRunInfo(const gamemsg::LevelRunInfoT& record);

    int GetStars() const { return _stars; }
    // -1 s where there is none.
    TimeSpan GetBestPlayDuration() const { return TimeSpan::FromSeconds(_bestPlayDuration); }

  private:
    int _stars = 0;
    int _bestPlayDuration = -1;
};

// The match that is being started.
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
    Task<> AwaitInit(); // the session may be on its way

    // The place of the highest level that is open, which is how many are completed. -1 where the player never was.
    int GetCampaignProgress(std::string_view campaignId) const;

    // Available: the player can play the level now. Unlocked: he could, but for the days on which it is closed.
    bool IsCampaignAvailable(std::string_view campaignId) const { return IsCampaignLevelAvailable(campaignId, 0); }
    bool IsCampaignUnlocked(std::string_view campaignId) const { return IsCampaignLevelUnlocked(campaignId, 0); }
    bool IsCampaignLevelAvailable(std::string_view campaignId, int level) const;
    bool IsCampaignLevelAvailable(const data::LevelDataT& level) const;
    bool IsCampaignLevelUnlocked(std::string_view campaignId, int level) const;
    bool IsCampaignCompleted(std::string_view campaignId) const;
    bool IsLevelUnlocked(std::string_view levelId) const;
    bool IsLevelCompleted(std::string_view levelId) const;
    static bool IsFirstLevelCompleted(); // false also as long as nobody knows

    // Dungeons are open every day during an account's first hours, and everything for a developer who says so.
    bool IgnoresSchedules(data::LevelCategory category = data::LevelCategory::Dungeon) const;
    void SetIgnoresSchedules(bool ignores) { _ignoresSchedules = ignores; }

    // One record for each level, in their order.
    Task<RunInfos> GetLevelRunInfo(LevelIds levelIds);
    Task<int> GetStarsForCampaign(std::string campaignId);
    int GetMaxStarsForCampaign(std::string_view campaignId) const;

    bool IsStarRewardClaimed(std::string_view rewardId) const;
    // The group of SO_StarRewardsData at which the player is; empty after the last.
    std::string GetActiveStarRewardsGroup(data::LevelCategory category, data::Difficulty difficulty) const;
    gamemsg::Reply<gamemsg::ClaimChapterStarRewardsResponseT> ClaimStarReward(std::string rewardId);

    DateTime GetDungeonPassExpireTime(std::string_view campaignId) const; // DateTime() without a pass
    Task<gamemsg::BuyDungeonPassResult> BuyDungeonPass(std::string campaignId);

    gamemsg::Reply<gamemsg::StartBattleResponseT> StartBattle(std::string levelId, bool isAuto,
                                                              std::vector<HeroUniqueId> heroUniqueIds);
    // The player's id is that with which the battle was loaded.
    gamemsg::Reply<gamemsg::EndBattleResponseT> EndBattle(const std::string& battleId, const std::string& playerId,
                                                          const sim::BattleLog& log);

    // The team with which the player last played the level himself, or the campaign, or anything.
    std::shared_ptr<const TeamInstance> GetLastManualPlayTeam(std::string_view levelId,
                                                              std::string_view campaignId) const;
    void SetLastTeamUsedInfo(const std::string& teamId, const std::string& levelId, const std::string& campaignId,
                             bool isPvpTeam);

    // Remembered on this device.
    static std::optional<std::string> GetLastLevelPlayed();
    static int GetLastLevelUnlockedInCampaign(const std::string& campaignId); // as it was last shown; -1: never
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
