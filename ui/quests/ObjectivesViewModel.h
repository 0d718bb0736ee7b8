#pragma once
// What the quest screen shows: a tab for each category that has something to do or to collect, with its quests and,
// where it has milestones, their bar.
#include "KeltoGameDataTypes/Enums.h"
#include "engine/ui/Command.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/quests/QuestModel.h"

namespace engine
{
class ScrollView;
}

namespace quests
{
struct QuestCategoryModel
{
    data::QuestSuperCategory SuperCategory{};
    data::QuestCategory Category{};
    data::QuestResetType ResetFrequency{};
    std::string LabelLocKey, Icon;
    QuestRow UberHeader, LiveEventModel; // shown above the list; a live event's header replaces the other
    std::vector<QuestRow> Quests;
    std::vector<QuestRow> MilestoneQuests; // sorted by their points

    int CountCollectable() const; // the number in the tab's dot
};

using CategoryRow = std::shared_ptr<QuestCategoryModel>;

class ObjectivesViewModel : public ViewModel
{
    REFLECTED(ObjectivesViewModel)
  public:
    // Ends when the pictures of the rewards have loaded.
    Task<> Initialize(data::QuestSuperCategory superCategory, int initialTabIndex);
    bool GoToTab(int tabIndex); // goes to the first tab if there is none with this index; false if there are no tabs
    void GoToCategory(data::QuestCategory category);

    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(bool, IsEmpty)
    LIST_PROPERTY(CategoryRow, QuestCategoryList)
    PROPERTY(CategoryRow, CurrentSelectedCategory)

  private:
    void OnQuestsRefreshed();
    void OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                const net::Records<gamemsg::RewardT>& rewards);
    void OnDailyRollover();

    data::QuestSuperCategory _superCategory{};
    int _currentTabIndex = 0;
};

class ObjectivesTabViewModel : public ViewModel
{
    REFLECTED(ObjectivesTabViewModel)
  public:
    void SetModel(const Any& category) override;
    const CategoryRow& SelectedCategory() const { return _selectedCategory; }
    void SetSelectedCategory(CategoryRow category);

    void OnCreated() override;

    PROPERTY(std::string, TabTitle)
    PROPERTY(std::string, TabIcon)
    PROPERTY(bool, HasCollectableQuests)
    PROPERTY(int, CollectableCount)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, TabPressedCommand)

  private:
    void Refresh();
    Task<> OnTabPressed();
    bool CanBeSelected() const { return !IsSelected(); }

    CategoryRow _category, _selectedCategory;
};

// Shows the selected category below the tabs.
class ObjectivesContentViewModel : public ViewModel
{
    REFLECTED(ObjectivesContentViewModel)
  public:
    void SetModel(const Any& category) override;

    void OnCreated() override;

    PROPERTY(bool, HasUberQuest)
    PROPERTY(bool, HasLiveEvent)
    PROPERTY(bool, HasProgressBar)
    PROPERTY(QuestRow, UberHeaderQuest)
    PROPERTY(QuestRow, LiveEventModel)
    LIST_PROPERTY(QuestRow, QuestList)
    PROPERTY(std::shared_ptr<engine::Command>, CollectAllCommand)

  private:
    bool CanCollectAll() const;
    Task<> OnCollectAll();

    CategoryRow _category;
    Ref<engine::ScrollView> _questScroll;
};

// The bar of a category's points, with a place for each point.
class ObjectivesMilestoneViewModel : public ViewModel
{
    REFLECTED(ObjectivesMilestoneViewModel)
  public:
    void SetModel(const Any& category) override;

    PROPERTY(float, CurrentProgress) // 0 to 1
    PROPERTY(std::string, PointsText)
    PROPERTY(bool, IsResetAvailable)
    PROPERTY(DateTime, ResetTime)
    LIST_PROPERTY(QuestRow, MilestoneQuests) // for each place its milestone, or null
};

class ObjectivesMilestoneRewardViewModel : public ViewModel
{
    REFLECTED(ObjectivesMilestoneRewardViewModel)
  public:
    void SetModel(const Any& quest) override;

    PROPERTY(bool, IsMilestone)
    PROPERTY(std::shared_ptr<RewardModel>, Reward)
    PROPERTY(bool, HasBeenClaimed)
    PROPERTY(bool, CanBeCollected)
    PROPERTY(std::string, QuestPointsText)
};
} // namespace quests
