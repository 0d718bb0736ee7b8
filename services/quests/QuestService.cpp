#include "services/quests/QuestService.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/Mark.h"
#include "services/above/TutorialEvents.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/WorldService.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>

using namespace data;
using gamemsg::CompleteQuestResponseT;
using gamemsg::CompleteQuestResult;
using gamemsg::CompleteQuestsResponseT;
using gamemsg::Texts;

static const LoadsAtStart<&QuestService::StartupTaskServerInit> init{"QuestService-server_init",
                                                                     {.after = {"AccountService-server"}}};
// Loaded late, since the conditions of new quests ask about heroes, levels and offers.
static const LoadsAtStart<&QuestService::StartupTaskCheckNewQuests> newQuests{
    "QuestService-check_new_quests",
    {.after = {"QuestService-server_init", "WorldService-server", "StoreService-server", "NftService-GetNfts"}}};
static const LoadsAtStart<&QuestService::StartupTaskToasts> toasts{"QuestService-toasts",
                                                                   {.after = {"QuestService-check_new_quests"}}};

// --- rules for the rows

static bool IsMet(const Text& condition)
{
    bool hadError = false;
    return The<ConditionsChecker>().HasMetAllConditions(condition, true, {}, &hadError) && !hadError;
}

const QuestDataT* Quest::GetData(std::string_view questId)
{
    return Row<SO_QuestData>(questId);
}

bool Quest::IsRepeatable(const QuestDataT& quest)
{
    return quest.Repeatable > 0;
}

bool Quest::IsRepeatable(std::string_view questId)
{
    const auto* quest = GetData(questId);
    return quest && IsRepeatable(*quest);
}

bool Quest::HasMetAllUnlockRequirements(const QuestDataT* quest)
{
    if (!quest) return false;
    if (!ServicesManager::Has<ConditionsChecker>())
    {
        Logger::Error("Conditional checker not initialized, ignoring quest", Owner::Default,
                      {{"questId", quest->Title}});
        return false;
    }
    return std::ranges::all_of(quest->UnlockPrereq, &IsMet) && IsQuestTimelineActive(quest);
}

bool Quest::HasMetAllVisibleRequirements(const QuestDataT* quest)
{
    if (!quest || quest->VisiblePrereq.empty()) return HasMetAllUnlockRequirements(quest);
    return std::ranges::all_of(quest->VisiblePrereq, &IsMet);
}

bool Quest::IsQuestTimelineActive(const QuestDataT* quest)
{
    return quest && (quest->Timespans.empty() || TimeSpanHelper::IsAnyTimespanActive(quest->Timespans));
}

// --- the start, and each new session

QuestService::QuestService()
{
    net::QuestsUpdated::RegisterListener<&QuestService::OnQuestUpdated>(this);
    net::QuestsCollected::RegisterListener<&QuestService::OnQuestsCollected>(this);
    net::QuestsReset::RegisterListener<&QuestService::OnQuestsReset>(this);
    net::SessionExpired::RegisterListener<&QuestService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&QuestService::OnNewSession>(this);
    net::SessionResumed::RegisterListener<&QuestService::OnSessionResumed>(this);
    net::AccessTokenUpdated::RegisterListener<&QuestService::OnAccountChanged>(this);
    DailyReset::RegisterListener<&QuestService::LookForNewQuests>(this);
    CampaignProgressChanged::RegisterListener<&QuestService::LookForNewQuests>(this);
    FindGroupParents();
    KeepUpToDate().Forget();
}

QuestService::~QuestService() = default;

Task<TaskResult> QuestService::StartupTaskServerInit(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->QuestsInit(); // its updates have brought the quests themselves
    SetResetTimes(reply->NextDailyReset, reply->NextWeeklyReset, reply->NextMonthlyReset);
    co_return TaskResult::Success();
}

Task<TaskResult> QuestService::StartupTaskCheckNewQuests(Ref<net::ServerCommunicator>)
{
    co_await CheckForNewQuests();
    co_return TaskResult::Success();
}

Task<TaskResult> QuestService::StartupTaskToasts(Ref<net::ServerCommunicator>)
{
    _initialized = true;
    CheckForQuestsReadyToCollect();
    return DoneTask(TaskResult::Success());
}

void QuestService::OnSessionExpired()
{
    _sessions.Next();
    _initialized = false;
    _activeQuests.clear();
    _completedQuests.clear();
    _questsReadyToCollect.clear();
    _collectedAhead.clear();
    _openCategories.clear();
    _nextCategoryRefreshTime = DateTime::Max();
}

void QuestService::OnNewSession(net::ServerCommunicator& server)
{
    StartAgain(&server).Forget();
}

// Doesn't start new quests yet. They depend on other services, whose data are complete when the session has resumed.
Task<> QuestService::StartAgain(Ref<net::ServerCommunicator> server)
{
    const auto session = _sessions.Next();
    co_await StartupTaskServerInit(server);
    if (session.IsLatest()) co_await StartupTaskToasts(server);
}

void QuestService::OnSessionResumed()
{
    _nextCategoryRefreshTime = {};
}

// Quests may ask the player to connect an account, which the platform reports to the server. Any reply of the server
// brings the new progress, so this just sends a request.
void QuestService::OnAccountChanged(const std::string&)
{
    if (_initialized) CheckResetTimes().Forget();
}

// --- updates from the server

// Returns the progress as a share of the objective value. A quest without one is complete from the start.
static float Share(const QuestDataT& quest, int progress)
{
    return quest.ObjectiveValue > 0 ? static_cast<float>(progress) / static_cast<float>(quest.ObjectiveValue) : 1;
}

void QuestService::OnQuestUpdated(net::Records<gamemsg::QuestT>& quests)
{
    std::erase_if(quests, [](const auto& quest) {
        if (quest && Quest::GetData(quest->Id)) return false;
        Logger::Error("Failed to find quest data for updated quest, was it removed?", Owner::Default,
                      {{"id", quest ? quest->Id.Str() : ""}});
        return true;
    });
    for (const auto& quest : quests)
        _activeQuests[quest->Id] = std::make_shared<QuestInstance>(QuestInstance{quest->Id, quest->Progress});
    if (!_initialized) return;

    std::vector<QuestToast> candidates;
    std::string log = "[QUEST TOAST] : UPDATED QUESTS";
    for (const auto& quest : quests)
    {
        const QuestDataT& row = *Quest::GetData(quest->Id);
        const bool isVisible = IsQuestVisible(row, *_activeQuests.at(quest->Id));
        log += Format("\nid:{0}\tval:{1}\tmax:{2}\tvisible:{3}", quest->Id, quest->Progress, row.ObjectiveValue,
                      isVisible ? "true" : "false");
        if (isVisible && quest->Progress >= 1) candidates.push_back({quest->Id, quest->Progress});
    }
    if (!candidates.empty()) _lastToasts.clear();
    for (const QuestToast& toast : candidates) _lastToasts.push_back(toast.questId);
    TryFireQuestToast(std::move(candidates), std::move(log));
    RefreshAllQuests().Forget();
}

void QuestService::OnQuestsReset(std::vector<Text>& ids)
{
    for (const Text& id : ids)
    {
        _completedQuests.erase(id);
        _activeQuests.erase(id);
        _questsReadyToCollect.erase(id);
        _collectedAhead.erase(id);
        std::erase_if(_inBattleQuestUpdates, [&](const QuestInstance& quest) { return Text(quest.Id) == id; });
    }
    RefreshAllQuests().Forget();
}

void QuestService::OnQuestsCollected(std::vector<Text>& ids)
{
    for (const Text& id : ids)
    {
        _activeQuests.erase(id);
        _questsReadyToCollect.erase(id);
        _completedQuests.insert(id);
    }
}

void QuestService::LookForNewQuests()
{
    RefreshAllQuests().Forget();
}

// --- requests

Task<> QuestService::RefreshAllQuests()
{
    return _initialized ? _refresh.Ask<&QuestService::Refresh>(*this) : DoneTask();
}

Task<> QuestService::Refresh()
{
    CheckForQuestsReadyToCollect();
    co_await NextFrame(); // conditions read other services, some of which haven't processed the change yet
    if (!_initialized) co_return;
    co_await CheckForNewQuests();
    QuestsRefreshed::Fire();
}

Task<> QuestService::CheckForNewQuests()
{
    const auto* rows = AllRows<SO_QuestData>();
    if (!rows) co_return;
    Texts ids;
    for (const std::string_view key : rows->GetKeys())
    {
        const std::string id(key);
        const auto* row = rows->GetItem(key);
        if ((Quest::IsRepeatable(*row) || !_completedQuests.contains(id)) && !_activeQuests.contains(id) &&
            Quest::HasMetAllUnlockRequirements(row))
            ids.emplace_back(id);
    }
    if (!ids.empty()) co_await The<net::ServerCommunicator>().StartQuests(ids);
}

Task<std::shared_ptr<const CompleteQuestResponseT>> QuestService::CompleteQuest(std::string questId)
{
    const auto reply = co_await The<net::ServerCommunicator>().CompleteQuest(questId);
    if (reply->Result != CompleteQuestResult::Success)
    {
        PutBack(questId);
        co_return reply;
    }
    _collectedAhead.erase(questId);
    QuestRewardsReceived::Fire({questId}, reply->Rewards);
    RefreshAllQuests().Forget();
    TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::QuestResponseReceived);
    co_return reply;
}

Task<std::shared_ptr<const CompleteQuestsResponseT>> QuestService::CompleteQuests(std::vector<std::string> questIds)
{
    const auto reply = co_await The<net::ServerCommunicator>().CompleteQuests(Texts(questIds.begin(), questIds.end()));
    for (const std::string& id : questIds)
    {
        if (std::ranges::find(reply->CompletedQuestIds, Text(id)) == reply->CompletedQuestIds.end())
            PutBack(id);
        else
            _collectedAhead.erase(id);
    }
    QuestRewardsReceived::Fire(questIds, reply->Rewards);
    if (!reply->CompletedQuestIds.empty())
    {
        RefreshAllQuests().Forget();
        TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::QuestResponseReceived);
    }
    co_return reply;
}

void QuestService::FakeCompleteQuest(const std::string& questId)
{
    _questsReadyToCollect.erase(questId);
    const auto active = _activeQuests.find(questId);
    if (active == _activeQuests.end() || Quest::IsRepeatable(questId)) return;
    _collectedAhead.insert(*active);
    _activeQuests.erase(active);
    _completedQuests.insert(questId);
}

void QuestService::FakeCompleteQuests(const std::vector<std::string>& questIds)
{
    for (const std::string& id : questIds) FakeCompleteQuest(id);
}

// Puts a quest back that the server has refused to collect.
void QuestService::PutBack(const std::string& questId)
{
    if (auto quest = _collectedAhead.extract(questId))
    {
        _completedQuests.erase(questId);
        _activeQuests.insert(std::move(quest));
    }
    CheckForQuestsReadyToCollect();
    QuestsRefreshed::Fire();
}

// --- resets

Task<> QuestService::KeepUpToDate()
{
    for (;; co_await Delay(0.1))
    {
        if (!_initialized || !The<AccountService>().IsInitied()) continue;
        const DateTime now = TimeService::UTCNow();
        if (now > std::min({_nextDailyReset, _nextWeeklyReset, _nextMonthlyReset})) CheckResetTimes().Forget();
        if (now < _nextCategoryRefreshTime) continue;
        RefreshQuestCategoryTimespans();
        RefreshAllQuests().Forget();
    }
}

Task<> QuestService::CheckResetTimes()
{
    if (_isCheckingResetTimes) co_return;
    const Mark checking(_isCheckingResetTimes);
    const auto reply = co_await The<net::ServerCommunicator>().CalculateQuestResetTimers();
    SetResetTimes(reply->NextDailyReset, reply->NextWeeklyReset, reply->NextMonthlyReset);
    QuestsRefreshed::Fire(); // screens that show the times have to update them
}

void QuestService::SetResetTimes(std::int64_t daily, std::int64_t weekly, std::int64_t monthly)
{
    _nextDailyReset = DateTime::FromFileTime(daily);
    _nextWeeklyReset = DateTime::FromFileTime(weekly);
    _nextMonthlyReset = DateTime::FromFileTime(monthly);
}

void QuestService::RefreshQuestCategoryTimespans()
{
    _openCategories.clear();
    _nextCategoryRefreshTime = DateTime::Max();
    const auto* rows = AllRows<SO_QuestCategoryTimespansData>();
    if (!rows) return;
    for (const auto& row : *rows)
    {
        DateTime next;
        if (TimeSpanHelper::IsAnyTimespanActive(row.Timespans, &next) || row.Timespans.empty())
            _openCategories.insert(row.Category);
        _nextCategoryRefreshTime = std::min(_nextCategoryRefreshTime, next);
    }
}

QuestService::ResetTimes QuestService::GetResetTimes() const
{
    const DateTime now = TimeService::UTCNow();
    return {_nextDailyReset - now, _nextWeeklyReset - now, _nextMonthlyReset - now};
}

std::optional<DateTime> QuestService::GetNextReset(QuestResetType frequency) const
{
    switch (frequency)
    {
    case QuestResetType::Daily: return _nextDailyReset;
    case QuestResetType::Weekly: return _nextWeeklyReset;
    case QuestResetType::Monthly: return _nextMonthlyReset;
    default: return {};
    }
}

// --- queries

QuestRecord QuestService::GetQuestInstance(const std::string& questId) const
{
    const auto found = _activeQuests.find(questId);
    return found == _activeQuests.end() ? nullptr : found->second;
}

QuestRecords QuestService::GetSortedActiveQuestList() const
{
    QuestRecords quests;
    for (const bool isReady : {true, false})
        for (const auto& [id, quest] : _activeQuests)
            if (IsQuestReadyToCollect(id) == isReady) quests.push_back(quest);
    return quests;
}

QuestRecords QuestService::GetCompletedQuestList() const
{
    QuestRecords quests;
    for (const std::string& id : _completedQuests)
        if (Quest::GetData(id)) quests.push_back(std::make_shared<QuestInstance>(QuestInstance{id, -1}));
    return quests;
}

QuestRecords QuestService::GetQuestsReadyToCollectForCategory(QuestCategory category) const
{
    QuestRecords quests;
    for (const std::string& id : _questsReadyToCollect)
        if (const auto* row = Quest::GetData(id); row->Category == category && IsQuestCollectableUnlocked(*row))
            quests.push_back(_activeQuests.at(id));
    return quests;
}

template <class F>
bool QuestService::IsAnyCategory(QuestSuperCategory superCategory, const QuestCategories& excluded, F holds) const
{
    const auto* categories = AllRows<SO_QuestCategoryData>();
    if (!categories) return false;
    for (const std::string_view key : categories->GetKeys())
        for (const QuestCategoryDataT& row : *categories->GetItem(key))
            if (row.SuperCategory == superCategory && !excluded.contains(row.Category) && holds(row.Category) &&
                CategoryHasMetAllConditions(row))
                return true;
    return false;
}

bool QuestService::HasAnActiveQuest(QuestSuperCategory superCategory, QuestCategory category) const
{
    return std::ranges::any_of(_activeQuests, [&](const auto& quest) {
        const auto* row = Quest::GetData(quest.first);
        return row->SuperCategory == superCategory && row->Category == category;
    });
}

bool QuestService::HasActiveQuests(QuestSuperCategory superCategory, const QuestCategories& excluded) const
{
    return IsAnyCategory(superCategory, excluded,
                         [&](QuestCategory category) { return HasAnActiveQuest(superCategory, category); });
}

bool QuestService::HasAQuestReadyToCollect(QuestSuperCategory superCategory, QuestCategory category) const
{
    return std::ranges::any_of(_questsReadyToCollect, [&](const std::string& id) {
        const auto* row = Quest::GetData(id);
        return row->SuperCategory == superCategory && row->Category == category &&
               Quest::HasMetAllVisibleRequirements(row) && IsQuestCollectableUnlocked(*row);
    });
}

bool QuestService::HasAQuestReadyToCollect(QuestSuperCategory superCategory, const QuestCategories& excluded) const
{
    return IsAnyCategory(superCategory, excluded,
                         [&](QuestCategory category) { return HasAQuestReadyToCollect(superCategory, category); });
}

bool QuestService::HasAQuestReadyToCollect(const QuestCategories& excluded) const
{
    return std::ranges::any_of(_questsReadyToCollect, [&](const std::string& id) {
        const auto* row = Quest::GetData(id);
        return !excluded.contains(row->Category) && Quest::HasMetAllVisibleRequirements(row);
    });
}

bool QuestService::CategoryHasMetAllConditions(const QuestCategoryDataT& category) const
{
    const auto& checker = The<ConditionsChecker>();
    bool hadError = false;
    return checker.HasMetAllConditions(category.ConditionsShow) &&
           !checker.HasMetACondition(category.ConditionsHide, false, false, {}, &hadError) && !hadError;
}

bool QuestService::IsQuestVisible(const QuestDataT& quest, const QuestInstance& instance) const
{
    const auto missing = std::ranges::find_if_not(quest.VisiblePrereq, &IsMet);
    if (missing == quest.VisiblePrereq.end()) return true;
    Logger::Verbose(instance.Id + " is hidden because visible prereq '" + missing->Str() + "' is missing",
                    Owner::Default);
    return false;
}

bool QuestService::IsQuestCollectableUnlocked(const QuestDataT& quest) const
{
    return std::ranges::all_of(quest.CollectablePrereq, &IsMet);
}

QuestService::QuestCategories QuestService::CheckForQuestsReadyToCollect()
{
    QuestCategories categories;
    _questsReadyToCollect.clear();
    for (const auto& [id, quest] : _activeQuests)
    {
        const auto* row = Quest::GetData(id);
        if (quest->Progress < row->ObjectiveValue || !Quest::HasMetAllVisibleRequirements(row)) continue;
        _questsReadyToCollect.insert(id);
        categories.insert(row->Category);
    }
    return categories;
}

QuestService::QuestCategories QuestService::CheckActiveQuestCategories() const
{
    QuestCategories categories;
    for (const auto& [id, quest] : _activeQuests)
        if (const auto* row = Quest::GetData(id); !categories.contains(row->Category) && IsQuestVisible(*row, *quest))
            categories.insert(row->Category);
    return categories;
}

void QuestService::FindGroupParents()
{
    const auto* rows = AllRows<SO_QuestData>();
    if (!rows)
        return Logger::Warning("game data not loaded while finding quest group parents", Owner::Default, {},
                               ReportingMethod::LocalOnly);
    for (const std::string_view key : rows->GetKeys())
        if (const auto* row = rows->GetItem(key); !row->GroupParent.Str().empty()) _groupParents[row->GroupId] = row;
}

const QuestDataT* QuestService::TryFindGroupParent(const std::string& questId) const
{
    const auto* row = Quest::GetData(questId);
    const auto parent = row ? _groupParents.find(row->GroupId) : _groupParents.end();
    return parent == _groupParents.end() || parent->second == row ? nullptr : parent->second;
}

bool QuestService::IsGroupParent(const std::string& questId) const
{
    const auto* row = Quest::GetData(questId);
    const auto parent = row ? _groupParents.find(row->GroupId) : _groupParents.end();
    return parent != _groupParents.end() && parent->second == row;
}

// --- toasts

// Ranks quests for the toasts after a victory. Those with these objectives come first: the later in the list, the
// sooner.
static int PriorityAfterVictory(const QuestDataT& quest)
{
    using enum QuestObjective;
    constexpr QuestObjective order[] = {DeployHero,
                                        DeployHeroElement,
                                        DeployHeroRole,
                                        DeployHeroEvo,
                                        ActivateHeroAbility,
                                        DefeatCreep,
                                        DefeatCreepElement,
                                        DefeatCreepElementWithHero,
                                        DefeatCreepElementWithHeroElement,
                                        DefeatCreepElementWithHeroEvo,
                                        DefeatCreepWithHero,
                                        DefeatCreepWithHeroRole,
                                        DefeatCreepWithHeroEvo};
    const auto place = std::ranges::find(order, quest.Objective);
    return place == std::end(order) ? -1 : static_cast<int>(place - order);
}

std::vector<QuestToast> QuestService::LastToasts() const
{
    std::vector<QuestToast> toasts;
    for (const std::string& id : _lastToasts)
        if (const QuestRecord quest = GetQuestInstance(id); quest && IsQuestVisible(*Quest::GetData(id), *quest))
            toasts.push_back({id, quest->Progress});
    return toasts;
}

static std::size_t RoomForToasts(const std::string& screenKey)
{
    const auto* room = Row<SO_QuestToastsData>(screenKey);
    const bool isShown = room && FeatureUnlocks::IsFeatureUnlocked(SystemId::QuestToast);
    return isShown ? static_cast<std::size_t>(std::max(room->Count, 0)) : 0;
}

bool QuestService::HasQuestToast(const std::string& screenKey) const
{
    return RoomForToasts(screenKey) > 0 && !LastToasts().empty();
}

void QuestService::TryFireQuestToast(std::vector<QuestToast> candidates, std::string log)
{
    const auto& director = The<ScreenDirector>();
    auto* toasts = ServicesManager::Get<IQuestToasts>();
    const std::size_t room = RoomForToasts(director.GetCurrentScreenKey());
    if (!toasts || room < 1 || candidates.empty()) return;
    Logger::Verbose(log + "\n>>> Other Possibles <<<", Owner::Default);

    const bool isVictory = director.GetCurrentScreenKey() == "victory" || director.GetCurrentDialogKey() == "victory";
    const auto rank = [&](const QuestToast& toast) {
        const QuestDataT& row = *Quest::GetData(toast.questId);
        return std::pair(isVictory ? PriorityAfterVictory(row) : 0, Share(row, toast.progress));
    };
    StableSort(candidates, [&](const QuestToast& a, const QuestToast& b) { return rank(a) > rank(b); });
    if (candidates.size() > room) candidates.resize(room);
    toasts->Show(std::move(candidates));
}

// --- conditions

using Arguments = Condition::Arguments;

static bool IsCollected(const std::string& questId)
{
    return The<QuestService>().IsQuestCollected(questId);
}

static bool IsComplete(const std::string& questId)
{
    return The<QuestService>().IsQuestReadyToCollect(questId);
}

static const Condition conditions[] = {
    {"quest_complete", 1, [](const Arguments& arguments) { return std::optional(IsComplete(arguments[0])); }},
    {"quest_not_complete", 1,
     [](const Arguments& arguments) {
         return std::optional(ServicesManager::Has<QuestService>() && !IsComplete(arguments[0]));
     }},
    {"quest_collected", 1, [](const Arguments& arguments) { return std::optional(IsCollected(arguments[0])); }},
    {"quest_not_collected", 1,
     [](const Arguments& arguments) {
         return std::optional(ServicesManager::Has<QuestService>() && !IsCollected(arguments[0]));
     }},
    {"all_quests_collected", Condition::anyCount,
     [](const Arguments& arguments) -> std::optional<bool> {
         if (arguments.empty() || !ServicesManager::Has<QuestService>()) return {};
         return std::ranges::all_of(arguments, &IsCollected);
     }},
    {"is_a_quest_claimable", 0,
     [](const Arguments&) { return std::optional(The<QuestService>().HasAQuestReadyToCollect()); }}};
