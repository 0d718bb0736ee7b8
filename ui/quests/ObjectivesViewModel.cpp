#include "ui/quests/ObjectivesViewModel.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/ScrollView.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/rewards/LootReward.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "widgets/GrantedRewards.h"
#include "widgets/Rewards.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

using data::QuestCategory;
using data::QuestProgressMeter;
using data::QuestSuperCategory;
using engine::Command;

namespace quests
{
REFLECT(ObjectivesViewModel, ViewModel, Prop(Title), Prop(IsEmpty), Read(QuestCategoryList),
        Prop(CurrentSelectedCategory))
REFLECT(ObjectivesTabViewModel, ViewModel, Prop(SelectedCategory), Prop(TabTitle), Prop(TabIcon),
        Prop(HasCollectableQuests), Prop(CollectableCount), Prop(IsSelected), Prop(TabPressedCommand))
REFLECT(ObjectivesContentViewModel, ViewModel, Prop(HasUberQuest), Prop(HasLiveEvent), Prop(HasProgressBar),
        Prop(UberHeaderQuest), Prop(LiveEventModel), Read(QuestList), Prop(CollectAllCommand), Field(_questScroll))
REFLECT(ObjectivesMilestoneViewModel, ViewModel, Prop(CurrentProgress), Prop(PointsText), Prop(IsResetAvailable),
        Prop(ResetTime), Read(MilestoneQuests))
REFLECT(ObjectivesMilestoneRewardViewModel, ViewModel, Prop(IsMilestone), Prop(Reward), Prop(HasBeenClaimed),
        Prop(CanBeCollected), Prop(QuestPointsText))

int QuestCategoryModel::CountCollectable() const
{
    const auto canBeCollected = [](const QuestRow& quest) { return quest && quest->CanBeCollected(); };
    return static_cast<int>(std::ranges::count_if(Quests, canBeCollected) +
                            std::ranges::count_if(MilestoneQuests, canBeCollected)) +
           canBeCollected(LiveEventModel ? LiveEventModel : UberHeader);
}

// --- which quests there are

using Categories = std::map<QuestCategory, CategoryRow>; // in the order of the tabs

static bool IsActive(QuestSuperCategory superCategory, QuestCategory category)
{
    const auto* rows = AllRows<SO_QuestCategoryTimespansData>();
    return rows && std::ranges::any_of(*rows, [=](const auto& row) {
               return row.SuperCategory == superCategory && row.Category == category &&
                      (row.Timespans.empty() || TimeSpanHelper::IsAnyTimespanActive(row.Timespans));
           });
}

// Returns for each category the first row that is active now.
static Categories GatherCategories(const QuestService& service, QuestSuperCategory superCategory)
{
    Categories categories;
    const auto* table = AllRows<SO_QuestCategoryData>();
    if (!table) return categories;
    for (const std::string_view key : table->GetKeys())
        for (const auto& row : *table->GetItem(key))
        {
            if (row.SuperCategory != superCategory || row.Category == QuestCategory::NewPlayer ||
                categories.contains(row.Category) || !service.CategoryHasMetAllConditions(row) ||
                !IsActive(superCategory, row.Category))
                continue;
            categories[row.Category] =
                std::make_shared<QuestCategoryModel>(QuestCategoryModel{.SuperCategory = row.SuperCategory,
                                                                        .Category = row.Category,
                                                                        .ResetFrequency = row.ResetFrequency,
                                                                        .LabelLocKey = row.CategoryTitle,
                                                                        .Icon = row.CategoryIcon});
        }
    return categories;
}

static void Place(QuestCategoryModel& category, QuestRow quest)
{
    if (quest->Data->ProgressMeterParent != QuestProgressMeter::None)
        category.MilestoneQuests.push_back(std::move(quest));
    else if (!quest->Data->IsUberHeader)
        category.Quests.push_back(std::move(quest));
    else if (quest->LiveEventModel && !category.LiveEventModel)
        category.LiveEventModel = std::move(quest);
    else if (!category.UberHeader)
        category.UberHeader = std::move(quest);
}

static std::vector<CategoryRow> Gather(QuestSuperCategory superCategory)
{
    const auto& service = The<QuestService>();
    Categories categories = GatherCategories(service, superCategory);
    const auto add = [&](const QuestInstance& quest, bool isClaimed) {
        const auto* row = Quest::GetData(quest.Id);
        const auto category = row ? categories.find(row->Category) : categories.end();
        if (category == categories.end() || row->SuperCategory != superCategory) return;
        const bool isShown =
            isClaimed ? row->ProgressMeterParent != QuestProgressMeter::None : service.IsQuestVisible(*row, quest);
        if (isShown) Place(*category->second, QuestModel::Make(quest, QuestModel::Progress::Rounded));
    };
    for (const QuestRecord& quest : service.GetCompletedQuestList()) add(*quest, true);
    for (const QuestRecord& quest : service.GetSortedActiveQuestList()) add(*quest, false);

    std::vector<CategoryRow> shown;
    for (auto& [id, category] : categories)
    {
        StableSort(category->Quests, [](const auto& a, const auto& b) { return a->IsUnlocked && !b->IsUnlocked; });
        StableSort(category->MilestoneQuests,
                   [](const auto& a, const auto& b) { return a->MaxProgress < b->MaxProgress; });
        if (!category->Quests.empty() || category->CountCollectable() > 0) shown.push_back(std::move(category));
    }
    return shown;
}

static Task<> LoadPictures(std::vector<CategoryRow> categories, std::string group)
{
    std::vector<Task<engine::Share<engine::Sprite>>> loads;
    for (const CategoryRow& category : categories)
        for (const QuestRow& quest : category->Quests)
            for (const auto& reward : quest->Rewards)
                if (!reward->IconKey.empty()) loads.push_back(LoadToGroup<engine::Sprite>(reward->IconKey, group));
    co_await WhenAll(std::move(loads));
}

// --- the screen

void ObjectivesViewModel::OnCreated()
{
    QuestsRefreshed::RegisterListener<&ObjectivesViewModel::OnQuestsRefreshed>(this);
    QuestRewardsReceived::RegisterListener<&ObjectivesViewModel::OnQuestRewardsReceived>(this);
    DailyRolloverEvent::RegisterListener<&ObjectivesViewModel::OnDailyRollover>(this);
}

static const char* TitleOf(QuestSuperCategory superCategory)
{
    switch (superCategory)
    {
    case QuestSuperCategory::Missions: return "label_quests_missions";
    case QuestSuperCategory::Trials: return "label_quests_orientation";
    case QuestSuperCategory::Limited: return "label_quests_events";
    case QuestSuperCategory::Commander: return "label_new_player";
    default: return "label_quests";
    }
}

Task<> ObjectivesViewModel::Initialize(QuestSuperCategory superCategory, int initialTabIndex)
{
    if (_superCategory != superCategory) SetCurrentSelectedCategory(nullptr);
    _superCategory = superCategory;
    std::vector<CategoryRow> categories = Gather(superCategory);
    SetTitle(Translate(TitleOf(superCategory)));
    SetIsEmpty(categories.empty());
    QuestCategoryList()->Assign(categories);
    if (!GoToTab(initialTabIndex)) SetCurrentSelectedCategory(nullptr);
    return LoadPictures(std::move(categories), ResourceGroupOf(Host(), "ui_menus"));
}

bool ObjectivesViewModel::GoToTab(int tabIndex)
{
    const auto& categories = QuestCategoryList()->Items();
    if (categories.empty()) return false;
    _currentTabIndex = static_cast<std::size_t>(tabIndex) < categories.size() ? tabIndex : 0;
    SetCurrentSelectedCategory(categories[static_cast<std::size_t>(_currentTabIndex)]);
    return true;
}

void ObjectivesViewModel::GoToCategory(QuestCategory category)
{
    GoToTab(std::max(0, QuestCategoryList()->FindIndex([=](const auto& tab) { return tab->Category == category; })));
}

void ObjectivesViewModel::OnQuestsRefreshed()
{
    Initialize(_superCategory, _currentTabIndex).Forget();
}

void ObjectivesViewModel::OnDailyRollover()
{
    The<TooltipManager>().ClearTooltip();
    OnQuestsRefreshed();
}

void ObjectivesViewModel::OnQuestRewardsReceived(const std::vector<std::string>&,
                                                 const net::Records<gamemsg::RewardT>& rewards)
{
    const auto* screen = Host()->GetInParents<ScreenController>();
    if (!screen || !screen->IsRootScreen()) return; // another screen shows them
    GrantedRewards::Show(QuestModel::WithoutPoints(LootReward::BuildFromServerRewards(rewards))).Forget();
}

// --- a tab

void ObjectivesTabViewModel::OnCreated()
{
    SetTabPressedCommand(
        Command::To<&ObjectivesTabViewModel::OnTabPressed, &ObjectivesTabViewModel::CanBeSelected>(this));
    BindOneWay("CurrentSelectedCategory", "SelectedCategory");
}

void ObjectivesTabViewModel::SetModel(const Any& category)
{
    ViewModel::SetModel(category);
    _category = category.GetOr(CategoryRow());
    if (!_category) return;
    SetTabTitle(Translate(_category->LabelLocKey));
    SetTabIcon(_category->Icon);
    SetCollectableCount(_category->CountCollectable());
    SetHasCollectableQuests(CollectableCount() > 0);
    Refresh();
}

void ObjectivesTabViewModel::SetSelectedCategory(CategoryRow category)
{
    _selectedCategory = std::move(category);
    Refresh();
}

void ObjectivesTabViewModel::Refresh()
{
    const bool isSelected = _category && _selectedCategory && _selectedCategory->Category == _category->Category &&
                            _selectedCategory->SuperCategory == _category->SuperCategory;
    if (!SetIsSelected(isSelected)) return;
    TabPressedCommand()->NotifyCanExecuteChanged();
    if (isSelected) ScrollRectHelpers::ShowChosen(*Host()).Forget();
}

Task<> ObjectivesTabViewModel::OnTabPressed()
{
    auto* screen = Host()->GetInParents<ObjectivesViewModel>();
    if (screen && _category) screen->GoToCategory(_category->Category);
    return DoneTask();
}

// --- the page below the tabs

void ObjectivesContentViewModel::OnCreated()
{
    SetCollectAllCommand(
        Command::To<&ObjectivesContentViewModel::OnCollectAll, &ObjectivesContentViewModel::CanCollectAll>(this));
}

void ObjectivesContentViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const CategoryRow before = std::exchange(_category, model.GetOr(CategoryRow()));
    const CategoryRow& category = _category;
    SetHasProgressBar(category && !category->MilestoneQuests.empty());
    SetUberHeaderQuest(category ? category->UberHeader : nullptr);
    SetLiveEventModel(category ? category->LiveEventModel : nullptr);
    SetHasLiveEvent(LiveEventModel() != nullptr);
    SetHasUberQuest(UberHeaderQuest() && !HasLiveEvent());
    QuestList()->Assign(category ? category->Quests : std::vector<QuestRow>());
    CollectAllCommand()->NotifyCanExecuteChanged();
    if (before && category) _questScroll->SetNormalizedPosition({0, 1}); // to the top, where the next reward is
}

// Lets the majority of the collectable quests decide: those with DisableCollectAll vote against.
bool ObjectivesContentViewModel::CanCollectAll() const
{
    if (!_category) return false;
    int votes = 0;
    for (const auto* quests : {&_category->Quests, &_category->MilestoneQuests})
        for (const QuestRow& quest : *quests)
            if (quest->CanBeCollected()) votes += quest->Data->DisableCollectAll ? -1 : 1;
    return votes > 0;
}

Task<> ObjectivesContentViewModel::OnCollectAll()
{
    auto& service = The<QuestService>();
    if (!CanCollectAll()) co_return;
    std::vector<std::string> ids;
    for (const QuestRecord& quest : service.GetQuestsReadyToCollectForCategory(_category->Category))
    {
        const auto* row = Quest::GetData(quest->Id);
        if (!row->DisableCollectAll && row->SuperCategory == _category->SuperCategory) ids.push_back(quest->Id);
    }
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    service.FakeCompleteQuests(ids);
    co_await service.CompleteQuests(std::move(ids));
}

// --- milestones

void ObjectivesMilestoneViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto category = model.GetOr(CategoryRow());
    const std::vector<QuestRow> quests = category ? category->MilestoneQuests : std::vector<QuestRow>();
    float points = 0, most = 1;
    for (const QuestRow& quest : quests)
    {
        points = std::max(points, quest->CurrentProgress);
        most = std::max(most, quest->MaxProgress);
    }
    std::vector<QuestRow> places(quests.empty() ? 0 : static_cast<std::size_t>(most));
    for (const QuestRow& quest : quests)
        if (const auto place = static_cast<std::size_t>(quest->MaxProgress);
            place > 0 && static_cast<float>(place) == quest->MaxProgress) // there are no places between whole points
            places[place - 1] = quest;
    MilestoneQuests()->Assign(std::move(places));
    SetCurrentProgress(std::min(points / most, 1.0f));
    SetPointsText(Format("{0}", static_cast<int>(points)));
    const auto reset = category ? The<QuestService>().GetNextReset(category->ResetFrequency) : std::nullopt;
    SetResetTime(reset.value_or(DateTime()));
    SetIsResetAvailable(reset.has_value());
}

void ObjectivesMilestoneRewardViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto quest = model.GetOr(QuestRow());
    SetIsMilestone(quest != nullptr);
    if (!quest) return;
    SetReward(quest->Rewards.empty() ? nullptr : quest->Rewards.front());
    SetHasBeenClaimed(quest->HasBeenClaimed);
    SetCanBeCollected(quest->CanBeCollected());
    SetQuestPointsText( // a milestone's row has a text where others have their icon
        Translate(quest->Data->Icon.Str(), static_cast<int>(quest->MaxProgress)));
}
} // namespace quests
