#pragma once
// One quest, wherever it is shown: its progress, its rewards, and a button that collects them or leads to where the
// quest is done. Each place has a template of its own: "row-quest", "row-quest_header", "row-quest_chain", …
//
//     { "type": "ListBinding", "Property": "QuestList", "Template": "row-quest" }
#include "engine/ui/Command.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/UIView.h"
#include "ui/quests/QuestModel.h"

class ThemedZorvikTextButton;
class ZorvikText;

namespace engine
{
class GroupFader;
}

namespace quests
{
class ObjectivesQuestViewModel : public ViewModel
{
    REFLECTED(ObjectivesQuestViewModel)
  public:
    void SetModel(const Any& quest) override; // takes a QuestRow
    const QuestModel* Quest() const { return _quest.get(); }

    engine::Signal<> refreshed;

    void OnCreated() override;

    PROPERTY(std::string, Id)
    PROPERTY(std::string, Title) // the title of a live event
    PROPERTY(std::string, BackgroundImage)
    PROPERTY(std::string, Icon)
    PROPERTY(std::string, RewardImage)
    PROPERTY(float, Progress) // 0 to 1
    PROPERTY(std::string, ProgressText)
    PROPERTY(bool, IsUnlocked)
    PROPERTY(bool, HasCodex)
    PROPERTY(bool, HasInfo)
    PROPERTY(bool, CanClaim)
    PROPERTY(bool, HasBeenClaimed)
    PROPERTY(bool, IsGroupChild)
    PROPERTY(bool, IsLastGroupChild)
    PROPERTY(DateTime, EndTime) // the end of the quest's timespan, or the next reset
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(std::shared_ptr<engine::Command>, ShowInfoCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToCodexCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ClaimQuestCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLocationCommand)

  private:
    void Refresh();
    Task<> ShowInfo();
    Task<> OnGoToCodex();
    Task<> OnClaimQuest();
    bool CanClaimQuest() const { return _quest && _quest->CanBeCollected(); }
    Task<> OnGoToLocation();
    bool CanGoToLocation() const;

    QuestRow _quest;
};

// Shows the quest's description and its button.
class ObjectivesQuestView : public UIView<ObjectivesQuestViewModel>
{
    REFLECTED(ObjectivesQuestView)
  protected:
    void OnInitialize() override;

  private:
    void Show();
    void ShowDescription(const ObjectivesQuestViewModel& quest);
    void ShowButton(const ObjectivesQuestViewModel& quest);
    bool WaitsForCollecting(const QuestModel& quest) const;
    Task<> OnButton();

    Ref<ZorvikText> _descriptionText;
    Ref<ThemedZorvikTextButton> _ctaButton;
    Ref<engine::GroupFader> _canvasGroup; // faded while the quest is locked
    std::string _ctaButtonCollectTheme = "button-primary", _ctaButtonGoToTheme = "button-secondary",
                _ctaButtonGoToDisabledTheme = "button-disabled-v2";
    bool _singleLineOnly = false;
    bool _waitsWithoutWay = false; // older screen: always "Collect" if there is no location, or for a group's head
};
} // namespace quests
