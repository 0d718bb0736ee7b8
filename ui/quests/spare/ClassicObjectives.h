#pragma once
// The older quest screen, "ui-screen-objectives_old": fixed tabs for beginner, daily, weekly and event quests, and more
// for other active categories. Quests of a group are listed below its head; daily and weekly milestones are collected
// automatically.
#include "engine/assets/Template.h"
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/quests/QuestModel.h"
#include "widgets/Navigation.h"
#include "widgets/Rewards.h"
#include "widgets/Tabs.h"
#include <deque>
#include <set>

namespace quests
{
// A tab with a dot.
class QuestTabWidget : public TabWidget
{
    REFLECTED(QuestTabWidget)
  public:
    data::QuestCategory Category() const { return _category; }
    void LinkToCategory(data::QuestCategory category, Click onClick);
    void SetRedDot(bool isShown);

  private:
    data::QuestCategory _category{};
    Ref<engine::SceneObject> _redDot;
};

// The quests of one category: first those that can be collected, then by priority.
class ObjectivesDataSource
{
  public:
    void AddQuest(const QuestInstance& quest, bool isGroupChild, bool isLastGroupChild);
    void Sort();
    const std::vector<QuestRow>& Quests() const { return _quests; }
    const QuestRow& Header() const { return _header; }

  private:
    std::vector<QuestRow> _quests;
    QuestRow _header;
};

// The list of quests below the tabs.
class ObjectiveCategoryController : public ViewModel
{
    REFLECTED(ObjectiveCategoryController)
  public:
    void Show(const ObjectivesDataSource& quests);

    PROPERTY(bool, IsEmpty)
    PROPERTY(bool, HasHeader)
    PROPERTY(bool, HasLiveEvent) // the event has a header of its own
    PROPERTY(QuestRow, Header)
    LIST_PROPERTY(QuestRow, Quests)
};

// The meter has equal parts, one for each milestone, with a tick for each point in between. The last milestone is
// marked with a key.
struct MeterTick
{
    bool isFilled = false;
};

struct MeterPart
{
    QuestRow milestone;
    std::vector<std::shared_ptr<MeterTick>> ticks;

    static std::vector<std::shared_ptr<MeterPart>> Of(const std::vector<QuestRow>& milestones, int points);
};

class ObjectiveProgressMeter : public ViewModel
{
    REFLECTED(ObjectiveProgressMeter)
  public:
    void Show(std::vector<QuestRow> milestones, DateTime resetTime);

    PROPERTY(bool, HasMilestones)
    PROPERTY(bool, HasKey) // the last milestone is reached
    PROPERTY(DateTime, ResetTime)
    LIST_PROPERTY(std::shared_ptr<MeterPart>, Parts)
};

class ObjectiveProgressMeterCell : public ViewModel
{
    REFLECTED(ObjectiveProgressMeterCell)
  public:
    void SetModel(const Any& part) override;

    PROPERTY(std::string, Label)
    LIST_PROPERTY(std::shared_ptr<MeterTick>, Ticks)

  private:
    Ref<RewardItemClaimableCell> _rewardItem;
};

class ObjectiveProgressMeterTick : public ViewModel
{
    REFLECTED(ObjectiveProgressMeterTick)
  public:
    void SetModel(const Any& tick) override;

    PROPERTY(bool, IsFilled)
};

class ObjectivesScreen : public ScreenController, public INavigatable
{
    REFLECTED(ObjectivesScreen)
  public:
    static Task<> Show(Instruction instruction);

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void OnCreated() override;

    Task<bool> TryNavigate(std::string category, Instruction instruction) override;
    data::QuestCategory GetCurrentSelectedCategory() const { return _selectedQuestCategory; }

    // Sorts the quests: children of a group follow its head, quests without a group come last.
    static std::vector<QuestRecord> SortQuestInstances(const QuestRecords& quests,
                                                       std::map<std::string, QuestRecord>& lastChildOfGroup);

  private:
    void InitTabs();
    void RefreshQuests();
    void RefreshTabs();
    void RefreshCollectButton();
    void OnTab(int index, const std::string& tabId);
    void OnQuestsTab(int index, const std::string& tabId);
    void Select(data::QuestCategory category);
    void AutoClaim(const QuestModel& milestone);
    Task<> OnCollectedSomeQuests();
    void OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                const net::Records<gamemsg::RewardT>& rewards);
    Task<> ShowClaimedRewards();

    Ref<QuestTabWidget> _questTab; // the tab for daily and weekly quests
    Ref<engine::SceneObject> _questSubTabHeader, _tabParent;
    std::vector<Ref<QuestTabWidget>> _tabs; // the fixed tabs
    engine::Share<engine::Template> _tabTemplate;
    Ref<ObjectiveCategoryController> _list;
    Ref<ObjectiveProgressMeter> _dailyProgressMeter, _weeklyProgressMeter;
    Ref<ZorvikButton> _collectSomeQuestsButton;

    std::map<data::QuestCategory, ObjectivesDataSource> _questDataSourceByCategory;
    data::QuestCategory _selectedQuestCategory, _questTabSticky;
    std::set<std::string> _autoClaimed; // milestones, claimed once each time they are reached: the server may refuse
    std::deque<std::vector<LootReward>> _claimedRewards;
    bool _isShowingRewards = false;
};
} // namespace quests
