#include "ui/quests/ObjectivesViewModel.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/progressrecords_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/TimeService.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/ScrollView.h"
#include "services/account/AccountService.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/rewards/LootReward.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "ui/quests/QuestRow.h"
#include "widgets/FloatingMessage.h"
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
        Prop(UberHeaderQuest), Prop(LiveEventModel), Read(QuestList), Prop(CollectAllCommand), Field(_questScroll),
        Field(_collectAll))
REFLECT(ObjectivesMilestoneViewModel, ViewModel, Prop(CurrentProgress), Prop(PointsText), Prop(IsResetAvailable),
        Prop(ResetTime), Read(MilestoneQuests))
REFLECT(ObjectivesMilestoneRewardViewModel, ViewModel, Prop(IsMilestone), Prop(Reward), Prop(HasBeenClaimed),
        Prop(CanBeCollected), Prop(QuestPointsText), Method(OnReadyTapped))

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

static const char* ReasonWithoutTab(QuestSuperCategory superCategory, QuestCategory category)
{
    return IsActive(superCategory, category) ? "desc_quests_done" : "desc_quests_closed";
}

// The first row of each category that holds now.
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

// Tabs that were there before stay, with what was collected last: if they moved, the next tap would hit another one.
static std::vector<CategoryRow> Gather(QuestSuperCategory superCategory, const std::vector<CategoryRow>& before)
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

    std::set<QuestCategory> kept;
    for (const CategoryRow& tab : before)
    {
        const auto now = categories.find(tab->Category);
        if (now == categories.end()) continue;
        kept.insert(tab->Category);
        if (!now->second->Quests.empty()) continue;
        for (const QuestRow& quest : tab->Quests)
            if (service.IsQuestCollected(quest->Id))
                Place(*now->second, QuestModel::Make({quest->Id}, QuestModel::Progress::Rounded));
    }
    std::vector<CategoryRow> shown;
    for (auto& [id, category] : categories)
    {
        StableSort(category->Quests, [](const auto& a, const auto& b) { return a->IsUnlocked && !b->IsUnlocked; });
        StableSort(category->MilestoneQuests,
                   [](const auto& a, const auto& b) { return a->MaxProgress < b->MaxProgress; });
        if (!category->Quests.empty() || category->CountCollectable() > 0 || kept.contains(id))
            shown.push_back(std::move(category));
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

Task<> ObjectivesViewModel::Initialize(QuestSuperCategory superCategory, std::optional<int> tab)
{
    if (_superCategory != superCategory) SetCurrentSelectedCategory(nullptr);
    _superCategory = superCategory;
    std::vector<CategoryRow> categories =
        Gather(superCategory, tab ? QuestCategoryList()->Items() : std::vector<CategoryRow>());
    SetTitle(Translate(QuestModel::PlaceOf(superCategory)));
    SetIsEmpty(categories.empty());
    QuestCategoryList()->Assign(categories);
    const auto hasReward = [](const CategoryRow& category) { return category->CountCollectable() > 0; };
    if (!GoToTab(tab ? *tab : QuestCategoryList()->FindIndex(hasReward))) SetCurrentSelectedCategory(nullptr);
    return LoadPictures(std::move(categories), ResourceGroupOf(Host(), "ui_menus"));
}

bool ObjectivesViewModel::GoToTab(int tabIndex)
{
    const auto& categories = QuestCategoryList()->Items();
    if (categories.empty()) return false;
    _expected.reset();
    _currentTabIndex = static_cast<std::size_t>(tabIndex) < categories.size() ? tabIndex : 0;
    SetCurrentSelectedCategory(categories[static_cast<std::size_t>(_currentTabIndex)]);
    return true;
}

// -1 if the category has no tab.
int ObjectivesViewModel::FindTab(QuestCategory category) const
{
    return QuestCategoryList()->FindIndex([=](const auto& tab) { return tab->Category == category; });
}

static bool AreNewOnesComing()
{
    return The<QuestService>().IsAskingForNewQuests() || The<AccountService>().IsDayBeginning();
}

void ObjectivesViewModel::GoToCategory(QuestCategory category)
{
    if (const int index = FindTab(category); index >= 0)
    {
        GoToTab(index);
        return;
    }
    // The category's tab has gone with the last of its quests. After the day's quests come the week's.
    GoToTab(std::max(0, category == QuestCategory::Daily ? FindTab(QuestCategory::Weekly) : 0));
    if (AreNewOnesComing())
        _expected = category;
    else
        FloatingMessage::Show(Host(), ReasonWithoutTab(_superCategory, category));
}

static bool IsDone(const QuestCategoryModel& category)
{
    const auto isCollected = [](const QuestRow& quest) { return quest->HasBeenClaimed; };
    return std::ranges::all_of(category.Quests, isCollected) && category.CountCollectable() == 0;
}

void ObjectivesViewModel::OnQuestsRefreshed()
{
    const CategoryRow before = CurrentSelectedCategory();
    const auto expected = _expected;
    Initialize(_superCategory, _currentTabIndex).Forget();
    if (const int tab = before ? FindTab(before->Category) : -1; tab >= 0) GoToTab(tab); // others have come or gone
    if (const int tab = expected ? FindTab(*expected) : -1; tab >= 0)
        GoToTab(tab);
    else if (expected && AreNewOnesComing())
        _expected = expected;
    else if (expected)
        FloatingMessage::Show(Host(), ReasonWithoutTab(_superCategory, *expected));

    if (!before) return;
    if (!IsDone(*before)) _unfinished = before->Category;
    const CategoryRow now = CurrentSelectedCategory();
    const bool hasGone = FindTab(before->Category) < 0;
    if (!hasGone && (!now || now->Category != _unfinished || !IsDone(*now) || AreNewOnesComing())) return;
    _unfinished.reset();
    const auto* screen = Host()->GetInParents<ScreenController>();
    if (screen && screen->IsRootScreen())
        FloatingMessage::Show(Host(), ReasonWithoutTab(before->SuperCategory, before->Category),
                              Host()->FindChild("Content/Foot")); // below their rewards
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
    if (isSelected) ScrollIntoView().Forget();
}

Task<> ObjectivesTabViewModel::ScrollIntoView()
{
    co_await ScrollRectHelpers::AwaitPlace(Host());
    auto* row = Host()->GetInParents<ScrollRectHelpers>();
    if (IsSelected() && row) row->CenterItem(Host());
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
    SetCollectAllCommand(Command::To<&ObjectivesContentViewModel::OnCollectAll>(this));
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
    ShowCollectAll();
    const bool isAnother = before && category && before->Category != category->Category;
    if (isAnother) _questScroll->SetNormalizedPosition({0, 1});
}

bool ObjectivesContentViewModel::IsCollecting() const
{
    return _collecting && _category && _collecting->Category == _category->Category;
}

// Each quest that can be collected has a vote: those that want to be collected one by one vote against.
bool ObjectivesContentViewModel::HasMuchToCollect() const
{
    if (!_category) return false;
    int votes = 0;
    for (const auto* quests : {&_category->Quests, &_category->MilestoneQuests})
        for (const QuestRow& quest : *quests)
            if (quest->CanBeCollected()) votes += quest->Data->DisableCollectAll ? -1 : 1;
    return votes > 0;
}

static std::vector<std::string> ListCollectable(const QuestCategoryModel& category)
{
    std::vector<std::string> ids;
    for (const QuestRecord& quest : The<QuestService>().GetQuestsReadyToCollectForCategory(category.Category))
    {
        const auto* row = Quest::GetData(quest->Id);
        if (!row->DisableCollectAll && row->SuperCategory == category.SuperCategory) ids.push_back(quest->Id);
    }
    return ids;
}

Task<> ObjectivesContentViewModel::OnCollectAll()
{
    if (CanCollectAll())
        CollectAll().Forget(); // not awaited: the player may go elsewhere while earned gifts come
    else if (!IsCollecting())
        FloatingMessage::Show(Host(), "quests_nothing_to_collect", _collectAll ? _collectAll->Host() : nullptr);
    return DoneTask();
}

void ObjectivesContentViewModel::SetCollecting(CategoryRow category)
{
    _collecting = std::move(category);
    ShowCollectAll();
}

// A quest that stands alone has a button of its own.
void ObjectivesContentViewModel::ShowCollectAll()
{
    SetShown(_collectAll, _category && _category->Quests.size() + _category->MilestoneQuests.size() > 1);
    if (_collectAll) _collectAll->SetTheme(CanCollectAll() ? "button-collect_all" : "button-off"); // which says why
}

// The points of collected quests may earn a gift, which is collected when the player has read what the quests brought.
Task<> ObjectivesContentViewModel::CollectAll()
{
    const auto turn = _collections.Next(); // on another tab, the player may begin anew
    SetCollecting(_category);
    const std::shared_ptr<void> collecting(nullptr, [this, turn](void*) {
        if (turn.IsLatest()) SetCollecting(nullptr);
    });
    std::vector<std::string> before;
    while (turn.IsLatest() && IsCollecting() && HasMuchToCollect())
    {
        const std::vector<std::string> ids = ListCollectable(*_category);
        if (ids.empty() || ids == std::exchange(before, ids)) break; // they are on their way, or refused
        auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        The<QuestService>().FakeCompleteQuests(ids);
        co_await The<QuestService>().CompleteQuests(ids);
        circle.reset();
        TellIfOver(ids);
        co_await Delay(1.5);
    }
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
            place > 0 && static_cast<float>(place) == quest->MaxProgress) // no place lies between two points
            places[place - 1] = quest;
    MilestoneQuests()->Assign(std::move(places));
    SetCurrentProgress(std::min(points / most, 1.0f));
    SetPointsText(Format("{0}", static_cast<int>(points)));
    const auto reset = category ? The<QuestService>().GetNextReset(category->ResetFrequency) : std::nullopt;
    SetResetTime(reset.value_or(DateTime()));
    SetIsResetAvailable(reset.has_value());
}

void ObjectivesMilestoneRewardViewModel::OnReadyTapped()
{
    Collect({_id}).Forget();
}

void ObjectivesMilestoneRewardViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto quest = model.GetOr(QuestRow());
    SetIsMilestone(quest != nullptr);
    if (!quest) return;
    _id = quest->Id;
    SetReward(quest->Rewards.empty() ? nullptr : quest->Rewards.front());
    SetHasBeenClaimed(quest->HasBeenClaimed);
    SetCanBeCollected(quest->CanBeCollected());
    SetQuestPointsText( // a milestone's row has a text where others have their icon
        Translate(quest->Data->Icon.Str(), static_cast<int>(quest->MaxProgress)));
}
} // namespace quests
