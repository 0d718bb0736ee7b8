#pragma once
// The player's quests: their progress, what can be collected, and when they reset.
//
//     auto& quests = The<QuestService>();
//     if (quests.HasAQuestReadyToCollect(data::QuestSuperCategory::Missions)) ShowDot();
//     const auto reply = co_await quests.CompleteQuest(id);
//
// The server counts; the client only reports what happened in a battle:
//
//     quests.ResetBattleQuestTracking();
//     quests.Count({.kind = BattleDeed::Kind::EnemyDefeated, .heroId = hero->Id, .enemyId = enemy->EnemyId});
//     quests.SendBattleQuestsProgress(log);              // after a victory
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/DateTime.h"
#include "net/Records.h"
#include "services/GameService.h"
#include "services/Refresher.h"
#include "services/above/IQuestToasts.h"
#include <map>
#include <optional>
#include <set>

namespace data
{
struct QuestCategoryDataT;
struct QuestDataT;
} // namespace data

namespace gamemsg
{
struct CompleteQuestResponseT;
struct CompleteQuestsResponseT;
struct QuestT;
struct RewardT;
} // namespace gamemsg

namespace sim
{
struct BattleLog;
}

struct QuestsRefreshed : Event<QuestsRefreshed>
{
};

struct QuestRewardsReceived
    : Event<QuestRewardsReceived, const std::vector<std::string>& /*quest ids*/, const net::Records<gamemsg::RewardT>&>
{
};

struct QuestInstance
{
    std::string Id; // of its row in SO_QuestData
    int Progress = 0;
};

using QuestRecord = std::shared_ptr<const QuestInstance>;
using QuestRecords = std::vector<QuestRecord>;

// What one of the player's own heroes did in a battle.
struct BattleDeed
{
    enum class Kind
    {
        DeployChanged, // the hero was placed or left; isInPlay says which
        AbilityCast,   // the hero's core ability
        Boosted,       // boostLevel is the new one
        EnemyDefeated, // by the hero; enemyId says which one
        DamageDealt,   // amount says how much
        HealingDone    // amount says how much
    } kind;

    std::string heroId; // of its row in SO_HeroData
    int evolution = 1;
    int boostLevel = 0;
    bool isInPlay = true;
    std::string enemyId{}; // of its row in SO_EnemyData
    int amount = 1;
};

// Rules for the rows of quests.
struct Quest
{
    static const data::QuestDataT* GetData(std::string_view questId); // null for an unknown one

    static bool IsRepeatable(const data::QuestDataT& quest);
    static bool IsRepeatable(std::string_view questId);
    static bool HasMetAllUnlockRequirements(const data::QuestDataT* quest);
    static bool HasMetAllVisibleRequirements(const data::QuestDataT* quest);
    static bool IsQuestTimelineActive(const data::QuestDataT* quest);
};

class QuestService : public GameService
{
  public:
    using QuestCategories = std::set<data::QuestCategory>;

    QuestService();
    ~QuestService() override;

    Task<TaskResult> StartupTaskServerInit(Ref<net::ServerCommunicator> server);
    Task<TaskResult> StartupTaskCheckNewQuests(Ref<net::ServerCommunicator> server);
    Task<TaskResult> StartupTaskToasts(Ref<net::ServerCommunicator> server);
    bool IsInitialized() const { return _initialized; }

    QuestRecord GetQuestInstance(const std::string& questId) const; // of an active quest
    bool IsQuestReadyToCollect(const std::string& questId) const { return _questsReadyToCollect.contains(questId); }
    bool IsQuestCollected(const std::string& questId) const { return _completedQuests.contains(questId); }
    QuestRecords GetSortedActiveQuestList() const; // first those that can be collected
    QuestRecords GetCompletedQuestList() const;    // with a progress of -1
    QuestRecords GetQuestsReadyToCollectForCategory(data::QuestCategory category) const;

    bool HasAnActiveQuest(data::QuestSuperCategory superCategory, data::QuestCategory category) const;
    bool HasActiveQuests(data::QuestSuperCategory superCategory, const QuestCategories& excluded = {}) const;
    bool HasAQuestReadyToCollect(data::QuestSuperCategory superCategory, data::QuestCategory category) const;
    bool HasAQuestReadyToCollect(data::QuestSuperCategory superCategory, const QuestCategories& excluded = {}) const;
    bool HasAQuestReadyToCollect(const QuestCategories& excluded = {}) const;

    bool CategoryHasMetAllConditions(const data::QuestCategoryDataT& category) const;
    bool IsQuestCategoryActive(data::QuestCategory category) const { return _openCategories.contains(category); }
    bool IsQuestVisible(const data::QuestDataT& quest, const QuestInstance& instance) const;
    bool IsQuestCollectableUnlocked(const data::QuestDataT& quest) const;
    QuestCategories CheckForQuestsReadyToCollect(); // checks again; returns the categories of these quests
    QuestCategories CheckActiveQuestCategories() const;

    // A group of quests may have one that is its parent.
    const data::QuestDataT* TryFindGroupParent(const std::string& questId) const; // null if there is no other
    bool IsGroupParent(const std::string& questId) const;

    struct ResetTimes
    {
        TimeSpan daily, weekly, monthly; // from now
    };
    ResetTimes GetResetTimes() const;
    std::optional<DateTime> GetNextReset(data::QuestResetType frequency) const; // empty for other frequencies
    DateTime GetNextDailyResetDateTime() const { return _nextDailyReset; }

    // FakeCompleteQuest shows a quest as collected before the server has answered. If the server refuses, CompleteQuest
    // puts the quest back.
    Task<std::shared_ptr<const gamemsg::CompleteQuestResponseT>> CompleteQuest(std::string questId);
    Task<std::shared_ptr<const gamemsg::CompleteQuestsResponseT>> CompleteQuests(std::vector<std::string> questIds);
    void FakeCompleteQuest(const std::string& questId);
    void FakeCompleteQuests(const std::vector<std::string>& questIds);

    Task<> RefreshAllQuests(); // if called during a refresh, it runs once more

    // Toasts of progress appear by themselves, where the screen has room for them. This shows the last ones again, with
    // the current progress of their quests.
    void TryFireQuestToast() { TryFireQuestToast(LastToasts()); }
    bool HasQuestToast(const std::string& screenKey) const;

    void ResetBattleQuestTracking();
    void Count(const BattleDeed& deed);
    void SendBattleQuestsProgress(const sim::BattleLog& log);
    static bool MeetsQuestObjectiveOption(data::QuestObjectiveOption option, data::LevelCategory category,
                                          bool autoplay);

  private:
    void OnQuestUpdated(net::Records<gamemsg::QuestT>& quests);
    void OnQuestsReset(std::vector<Text>& ids);
    void OnQuestsCollected(std::vector<Text>& ids);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);
    void OnSessionResumed();
    void OnAccountChanged(const std::string& token);
    void LookForNewQuests();

    void FindGroupParents();
    Task<> StartAgain(Ref<net::ServerCommunicator> server);
    Task<> Refresh();
    Task<> CheckForNewQuests();
    void SetResetTimes(std::int64_t daily, std::int64_t weekly, std::int64_t monthly);
    Task<> KeepUpToDate();
    Task<> CheckResetTimes();
    void RefreshQuestCategoryTimespans();
    void PutBack(const std::string& questId);
    void TryFireQuestToast(std::vector<QuestToast> candidates, std::string log = {});
    std::vector<QuestToast> LastToasts() const;
    Task<> SendProgress(std::vector<Text> ids, std::vector<int> progress);
    template <class F>
    bool IsAnyCategory(data::QuestSuperCategory superCategory, const QuestCategories& excluded, F holds) const;

    std::map<std::string, QuestRecord> _activeQuests;
    std::set<std::string> _completedQuests;
    std::set<std::string> _questsReadyToCollect;        // only active quests
    std::map<std::string, QuestRecord> _collectedAhead; // shown as collected already; their state before that
    std::map<std::string, const data::QuestDataT*> _groupParents;
    bool _initialized = false;

    Refresher _refresh;
    Turns _sessions;

    DateTime _nextDailyReset, _nextWeeklyReset, _nextMonthlyReset; // as the server counts; at first unknown
    bool _isCheckingResetTimes = false;
    QuestCategories _openCategories;
    DateTime _nextCategoryRefreshTime;

    std::vector<QuestInstance> _inBattleQuestUpdates; // their progress, including this battle's
    std::vector<std::string> _lastToasts;             // the quests of the last toasts, shown or not
};
