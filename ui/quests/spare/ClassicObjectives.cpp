#include "ui/quests/spare/ClassicObjectives.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "services/Mark.h"
#include "services/above/TutorialEvents.h"
#include "services/account/AccountService.h"
#include "services/account/FeatureUnlocks.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/GrantedRewards.h"
#include "widgets/NavigationController.h"
#include <algorithm>

using data::QuestCategory;
using data::QuestProgressMeter;

namespace quests
{
REFLECT(QuestTabWidget, TabWidget, Field(_category), Field(_redDot))
REFLECT(ObjectiveCategoryController, ViewModel, Prop(IsEmpty), Prop(HasHeader), Prop(HasLiveEvent), Prop(Header),
        Read(Quests))
REFLECT(ObjectiveProgressMeter, ViewModel, Prop(HasMilestones), Prop(HasKey), Prop(ResetTime), Read(Parts))
REFLECT(ObjectiveProgressMeterCell, ViewModel, Prop(Label), Read(Ticks), Field(_rewardItem))
REFLECT(ObjectiveProgressMeterTick, ViewModel, Prop(IsFilled))
REFLECT(ObjectivesScreen, ScreenController, Field(_questTab), Field(_questSubTabHeader), Field(_tabParent),
        Field(_tabs), Field(_tabTemplate), Field(_list), Field(_dailyProgressMeter), Field(_weeklyProgressMeter),
        Field(_collectSomeQuestsButton), Method(OnCollectedSomeQuests))

// --- a tab, and the quests below it

void QuestTabWidget::LinkToCategory(QuestCategory category, Click onClick)
{
    _category = category;
    SetTabInfo(Index(), ToText(category));
    SetClickActions(onClick, onClick);
    for (auto* tag : Host()->GetInChildren<TaggedButton>(engine::Inactive::Include))
        tag->SetTagInfo(Tag::Quest_Tab, ToText(category));
    const auto* table = AllRows<SO_QuestCategoryData>();
    const auto& service = The<QuestService>();
    for (const std::string_view key : table ? table->GetKeys() : std::vector<std::string_view>())
    {
        const auto& rows = *table->GetItem(key);
        if (rows.front().Category != category) continue;
        const auto holds =
            std::ranges::find_if(rows, [&](const auto& row) { return service.CategoryHasMetAllConditions(row); });
        const auto& row = holds == rows.end() ? rows.front() : *holds;
        return SetText(Translate(row.CategoryTitle.Str()));
    }
}

void QuestTabWidget::SetRedDot(bool isShown)
{
    SetShown(_redDot, isShown);
}

void ObjectivesDataSource::AddQuest(const QuestInstance& quest, bool isGroupChild, bool isLastGroupChild)
{
    const QuestRow model = QuestModel::Make(quest, QuestModel::Progress::Rounded);
    model->IsGroupChild = isGroupChild;
    model->IsLastGroupChild = isLastGroupChild;
    if (!model->Data->IsUberHeader)
        _quests.push_back(model);
    else if (!_header || model->LiveEventModel)
        _header = model;
}

void ObjectivesDataSource::Sort()
{
    StableSort(_quests, [](const QuestRow& a, const QuestRow& b) {
        const bool isReady = a->CanBeCollected();
        return isReady != b->CanBeCollected() ? isReady : a->Data->Priority < b->Data->Priority;
    });
}

void ObjectiveCategoryController::Show(const ObjectivesDataSource& quests)
{
    SetHeader(quests.Header());
    SetHasLiveEvent(Header() && Header()->LiveEventModel);
    SetHasHeader(Header() && !HasLiveEvent());
    Quests()->Assign(quests.Quests());
    SetIsEmpty(Quests()->Empty() && !Header());
}

// --- milestones

std::vector<std::shared_ptr<MeterPart>> MeterPart::Of(const std::vector<QuestRow>& milestones, int points)
{
    std::vector<std::shared_ptr<MeterPart>> parts;
    int from = 0;
    for (const QuestRow& milestone : milestones)
    {
        auto part = std::make_shared<MeterPart>(MeterPart{milestone, {}});
        for (const int to = milestone->Data->ObjectiveValue; from < to; from++)
            part->ticks.push_back(std::make_shared<MeterTick>(MeterTick{from < points}));
        parts.push_back(std::move(part));
    }
    return parts;
}

void ObjectiveProgressMeter::Show(std::vector<QuestRow> milestones, DateTime resetTime)
{
    StableSort(milestones, [](const auto& a, const auto& b) { return a->MaxProgress < b->MaxProgress; });
    float points = 0;
    for (const QuestRow& milestone : milestones) points = std::max(points, milestone->CurrentProgress);
    SetHasMilestones(!milestones.empty());
    SetHasKey(!milestones.empty() && milestones.back()->IsFinished);
    SetResetTime(resetTime);
    Parts()->Assign(MeterPart::Of(milestones, static_cast<int>(points)));
}

void ObjectiveProgressMeterCell::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* part = model.Get<std::shared_ptr<MeterPart>>();
    if (!part || !*part) return;
    const data::QuestDataT& row = *(*part)->milestone->Data;
    SetLabel(Translate(row.ResetFreq == data::QuestResetType::Weekly ? "quest_progress_label_weekly"
                                                                     : "quest_progress_label_daily",
                       row.ObjectiveValue));
    Ticks()->Assign((*part)->ticks);
    const auto rewards = Parsing::ParseLootRewardsList(row.Reward);
    if (rewards.empty()) return;
    _rewardItem->Init(0, {rewards.front(), true});
    _rewardItem->SetClaimed((*part)->milestone->IsFinished); // it is collected automatically
}

void ObjectiveProgressMeterTick::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    if (const auto* tick = model.Get<std::shared_ptr<MeterTick>>(); tick && *tick) SetIsFilled((*tick)->isFilled);
}

// --- the screen

static constexpr const char* address = "ui-screen-objectives_old";

Task<> ObjectivesScreen::Show(Instruction instruction)
{
    return The<ScreenDirector>().PushScreenWithAddress(address, std::move(instruction));
}

void ObjectivesScreen::OnCreated()
{
    _selectedQuestCategory = _questTabSticky = QuestCategory::Daily;
    QuestsRefreshed::RegisterListener<&ObjectivesScreen::RefreshQuests>(this);
    QuestRewardsReceived::RegisterListener<&ObjectivesScreen::OnQuestRewardsReceived>(this);
}

Task<> ObjectivesScreen::WillBeginScreen(Any)
{
    InitTabs();
    RefreshQuests();
    const bool hasBeginners = _questDataSourceByCategory.contains(QuestCategory::Onboarding);
    Select(hasBeginners ? QuestCategory::Onboarding : _questTabSticky);
    return DoneTask();
}

Task<> ObjectivesScreen::OnBeginScreen(Any userData)
{
    FollowInstruction(this, userData).Forget();
    return DoneTask();
}

Task<bool> ObjectivesScreen::TryNavigate(std::string key, Instruction)
{
    const auto category = FromText<QuestCategory>(key, Case::Ignored);
    const bool isKnown = category && std::ranges::any_of(_tabs, [&](const auto& tab) {
                             return tab->Category() == *category && tab->Host()->ActiveSelf();
                         });
    if (isKnown) Select(*category);
    if (!category) NavigationController::DirectNavigationCheck(key).Forget();
    return DoneTask(isKnown);
}

void ObjectivesScreen::InitTabs()
{
    const auto& service = The<QuestService>();
    const auto onTab = TabWidget::Click::To<&ObjectivesScreen::OnTab>(this);
    const auto onQuests = TabWidget::Click::To<&ObjectivesScreen::OnQuestsTab>(this);
    _questTab->SetClickActions(onQuests, onQuests);
    _questTab->SetText(Translate("label_quests"));
    std::set<QuestCategory> known{QuestCategory::NewPlayer, QuestCategory::Achievement};
    for (const auto& tab : _tabs)
    {
        tab->LinkToCategory(tab->Category(), onTab);
        known.insert(tab->Category());
    }
    if (!_tabTemplate) return;
    for (const QuestCategory category : service.CheckActiveQuestCategories())
    {
        if (known.contains(category) || !service.IsQuestCategoryActive(category)) continue;
        auto* tab = Copy(*_tabTemplate->Root(), _tabParent.Get())->Get<QuestTabWidget>();
        tab->LinkToCategory(category, onTab);
        _tabs.push_back(tab);
    }
}

void ObjectivesScreen::OnTab(int, const std::string& tabId)
{
    if (const auto category = FromText<QuestCategory>(tabId)) Select(*category);
}

// Returns to the daily or the weekly quests, whichever were selected last.
void ObjectivesScreen::OnQuestsTab(int, const std::string&)
{
    Select(_questTabSticky);
}

static bool IsOfQuestsTab(QuestCategory category)
{
    return category == QuestCategory::Daily || category == QuestCategory::Weekly;
}

void ObjectivesScreen::Select(QuestCategory category)
{
    _selectedQuestCategory = category;
    if (IsOfQuestsTab(category)) _questTabSticky = category;
    RefreshTabs();
    const auto quests = _questDataSourceByCategory.find(category);
    _list->Show(quests == _questDataSourceByCategory.end() ? ObjectivesDataSource() : quests->second);
    RefreshCollectButton();
}

void ObjectivesScreen::RefreshTabs()
{
    auto& service = The<QuestService>();
    const auto ready = service.CheckForQuestsReadyToCollect();
    const bool isQuests = IsOfQuestsTab(_selectedQuestCategory);
    _questTab->SetTabState(isQuests);
    _questTab->SetRedDot(std::ranges::any_of(ready, &IsOfQuestsTab));
    _questSubTabHeader->SetActive(isQuests);
    for (const auto& tab : _tabs)
    {
        const QuestCategory category = tab->Category();
        tab->SetTabState(category == _selectedQuestCategory);
        tab->SetRedDot(ready.contains(category));
        SetShown(tab, IsOfQuestsTab(category) ||
                          (service.IsQuestCategoryActive(category) && _questDataSourceByCategory.contains(category)));
    }
}

// --- the quests

std::vector<QuestRecord> ObjectivesScreen::SortQuestInstances(const QuestRecords& quests,
                                                              std::map<std::string, QuestRecord>& lastChildOfGroup)
{
    const auto& service = The<QuestService>();
    std::vector<QuestRecord> sorted, loose, children;
    std::map<std::string, QuestRecord> heads;
    lastChildOfGroup.clear();
    for (const QuestRecord& quest : quests)
    {
        const auto& row = *Quest::GetData(quest->Id);
        const bool isHead = !row.GroupParent.Str().empty();
        const bool hasGroup = !row.GroupId.Str().empty() && (isHead || Quest::GetData(row.GroupId.Str()));
        (!hasGroup ? loose : isHead ? sorted : children).push_back(quest);
        if (hasGroup && isHead) heads[row.GroupId.Str()] = quest;
    }
    for (const QuestRecord& child : children)
    {
        const auto& row = *Quest::GetData(child->Id);
        const std::string& group = row.GroupId.Str();
        const auto& last = lastChildOfGroup.contains(group) ? lastChildOfGroup[group] : heads[group];
        const auto place = std::ranges::find(sorted, last);
        if (place == sorted.end())
            Logger::Warning("Group parent does not exist", Owner::Default,
                            {{"GroupId", group}, {"Parent", row.GroupParent}, {"QuestId", child->Id}},
                            ReportingMethod::LocalOnly);
        sorted.insert(place == sorted.end() ? place : place + 1, child);
        if (service.IsQuestVisible(row, *child)) lastChildOfGroup[group] = child;
    }
    std::ranges::move(loose, std::back_inserter(sorted));
    return sorted;
}

void ObjectivesScreen::RefreshQuests()
{
    const auto& service = The<QuestService>();
    if (_tabs.empty()) return;
    std::map<QuestProgressMeter, std::vector<QuestRow>> milestones;
    for (const QuestRecord& quest : service.GetCompletedQuestList())
        if (const auto* row = Quest::GetData(quest->Id); row && row->ProgressMeterParent != QuestProgressMeter::None)
            milestones[row->ProgressMeterParent].push_back(QuestModel::Make(*quest));

    _questDataSourceByCategory.clear();
    std::map<std::string, QuestRecord> lastChildren;
    for (const QuestRecord& quest : SortQuestInstances(service.GetSortedActiveQuestList(), lastChildren))
    {
        const auto& row = *Quest::GetData(quest->Id);
        if (row.ProgressMeterParent != QuestProgressMeter::None)
        {
            milestones[row.ProgressMeterParent].push_back(QuestModel::Make(*quest));
            AutoClaim(*milestones[row.ProgressMeterParent].back());
            continue;
        }
        if (!service.IsQuestVisible(row, *quest)) continue;
        const auto last = lastChildren.find(row.GroupId.Str());
        _questDataSourceByCategory[row.Category].AddQuest(*quest, service.TryFindGroupParent(quest->Id) != nullptr,
                                                          last != lastChildren.end() && last->second == quest);
    }
    for (auto& [category, quests] : _questDataSourceByCategory) quests.Sort();
    const auto left = service.GetResetTimes();
    const DateTime now = TimeService::UTCNow();
    _dailyProgressMeter->Show(milestones[QuestProgressMeter::DailyProgressMeter], now + left.daily);
    _weeklyProgressMeter->Show(milestones[QuestProgressMeter::WeeklyProgressMeter], now + left.weekly);
    TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::QuestsReinitialized);
    Select(_selectedQuestCategory);
}

// --- collecting

void ObjectivesScreen::AutoClaim(const QuestModel& milestone)
{
    const bool isShown = milestone.Data->ProgressMeterParent != QuestProgressMeter::MonthlyProgressMeter;
    if (!isShown || !milestone.CanBeCollected())
        _autoClaimed.erase(milestone.Id);
    else if (_autoClaimed.insert(milestone.Id).second)
        The<QuestService>().CompleteQuest(milestone.Id).Forget();
}

void ObjectivesScreen::RefreshCollectButton()
{
    _collectSomeQuestsButton->Host()->SetActive(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::CompleteAllQuests));
    _collectSomeQuestsButton->SetInteractable(
        !_isShowingRewards && !The<QuestService>().GetQuestsReadyToCollectForCategory(_selectedQuestCategory).empty());
}

Task<> ObjectivesScreen::OnCollectedSomeQuests()
{
    auto& service = The<QuestService>();
    std::vector<std::string> ids;
    for (const QuestRecord& quest : service.GetQuestsReadyToCollectForCategory(_selectedQuestCategory))
        ids.push_back(quest->Id);
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    service.FakeCompleteQuests(ids);
    co_await service.CompleteQuests(std::move(ids));
}

void ObjectivesScreen::OnQuestRewardsReceived(const std::vector<std::string>&,
                                              const net::Records<gamemsg::RewardT>& rewards)
{
    if (!IsRootScreen()) return;
    _claimedRewards.push_back(QuestModel::WithoutPoints(LootReward::BuildFromServerRewards(rewards)));
    if (!_isShowingRewards) ShowClaimedRewards().Forget();
}

// Shows the rewards of one claim after the other.
Task<> ObjectivesScreen::ShowClaimedRewards()
{
    for (const Mark showing(_isShowingRewards); !_claimedRewards.empty();)
    {
        const std::vector<LootReward> rewards = std::move(_claimedRewards.front());
        _claimedRewards.pop_front();
        auto& account = The<AccountService>();
        for (const LootReward& reward : rewards) co_await account.ShowHeroRewardPreview(reward, true).ended;
        co_await GrantedRewards::Show(rewards);
        if (account.HasLeveledUp()) co_await account.ShowLevelUp();
    }
    RefreshCollectButton();
}
} // namespace quests
