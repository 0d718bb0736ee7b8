#pragma once
// The quests of a player's first days: a page for each day, and one final quest.
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/UIView.h"
#include "ui/quests/QuestModel.h"
#include "widgets/Navigation.h"

class PagingScrollList;
class ThemedZorvikButton;

namespace quests
{
enum class QuestDayState
{
    Normal,
    Selected,
    Locked
};

struct QuestDayModel
{
    std::string TitleLocKey, TooltipLocKey;
    int Day = 0;
    QuestDayState State{};
    int CollectableQuestCount = 0;
    std::vector<QuestRow> Quests;
};

using QuestDay = std::shared_ptr<QuestDayModel>;

class OnboardingQuestsViewModel : public ViewModel
{
    REFLECTED(OnboardingQuestsViewModel)
  public:
    void FetchData();
    void SelectDay(int day); // ignores a locked day
    int LatestDay() const { return static_cast<int>(Pages()->Count()); }

    void OnCreated() override;

    LIST_PROPERTY(QuestDay, QuestDayList)
    LIST_PROPERTY(QuestDay, Pages) // only open days
    PROPERTY(int, SelectedDay)
    PROPERTY(QuestRow, FinalQuest)
    PROPERTY(DateTime, EndTime)

  private:
    void OnQuestRewardsReceived(const std::vector<std::string>& questIds,
                                const net::Records<gamemsg::RewardT>& rewards);
};

// Shows a day, as a tab or as a page.
class OnboardingQuestsDayItemViewModel : public ViewModel
{
    REFLECTED(OnboardingQuestsDayItemViewModel)
  public:
    void SetModel(const Any& day) override; // takes a QuestDay
    const QuestDayModel* Shown() const { return _day.get(); }

    engine::Signal<> refreshed;

    void OnCreated() override;

    PROPERTY(std::string, Title)
    PROPERTY(bool, IsLocked)
    PROPERTY(bool, HasQuestsToCollect)
    PROPERTY(int, CollectableQuestCount)
    LIST_PROPERTY(QuestRow, Quests)
    PROPERTY(std::shared_ptr<engine::Command>, TabPressedCommand)

  private:
    Task<> OnTabPressed();

    QuestDay _day;
};

class OnboardingQuestsDayItemView : public UIView<OnboardingQuestsDayItemViewModel>
{
    REFLECTED(OnboardingQuestsDayItemView)
  protected:
    void OnInitialize() override;

  private:
    void Show();

    Ref<ThemedZorvikButton> _actionButton;
};

class OnboardingQuestsDialog : public ScreenDialogController
{
    REFLECTED(OnboardingQuestsDialog)
  public:
    static Task<> Show(Instruction instruction = nullptr);
    static bool IsOnboardingQuestsActive();
    static bool HaveCollectableQuestsAvailable();

    Task<> WillBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnCreated() override;

  private:
    void OnPageChanged(int page);
    void OnSelectedDay(const PropertyChange& change);

    Ref<OnboardingQuestsViewModel> _mainViewModel;
    Ref<PagingScrollList> _scrollList;
};
} // namespace quests
