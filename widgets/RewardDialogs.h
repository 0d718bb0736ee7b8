#pragma once
// Dialogs about rewards: those that were just given, those that a level can give, and those of a new account level.
#include "widgets/GenericDialog.h"
#include "widgets/Rewards.h"

class LevelLootDisplayData;

namespace engine
{
class Animator;
}

class RewardsDialog : public ScreenDialogController
{
    REFLECTED(RewardsDialog)
  public:
    static void Show(std::vector<LootReward> rewards, Delegate<void()> onDone = {});
    static Task<> Ask(std::vector<LootReward> rewards); // ends when the dialog has gone

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;

  private:
    void OnSelected(int index, RewardItemCell& cell);
    void ClosePressed();

    Ref<engine::SceneObject> _scrollViewRoot, _scrollViewContentRoot, _centeredViewRoot, _centeredViewContentRoot;
    engine::Share<engine::Template> _rewardObject;
    int _centerItemsThreshold = 4; // more rewards than this are shown in a list that scrolls
    int _selectedRewardIndex = -1;
    std::vector<Ref<RewardItemCell>> _rewardItemCells;
    Delegate<void()> _onDone;
};

class LevelRewardsDialog : public ScreenDialogController, public engine::IPointerDown
{
    REFLECTED(LevelRewardsDialog)
  public:
    static void Show(std::shared_ptr<const LevelLootDisplayData> lootDisplayGroups);

    Task<> OnBeginScreen(Any userData) override;
    void OnPointerDown(engine::PointerEvent& event) override;

  private:
    void UpdateRewardsLists();
    void Select(int index, RewardItemCell* cell);
    void OnSelected(int index, RewardItemCell& cell) { Select(index, &cell); }
    void OnDailyRollover() { PopDialog(true).Forget(); }

    Ref<engine::SceneObject> _rewardsContentNode;
    engine::Share<engine::Template> _rewardListTemplate;
    std::shared_ptr<const LevelLootDisplayData> _lootDisplayData;
    int _selectedItem = -1;
    Ref<RewardItemCell> _selectedItemCell;
};

class AccountLevelUpDialog : public ScreenDialogController
{
    REFLECTED(AccountLevelUpDialog)
  public:
    static Task<> Ask(int level); // ends when the dialog has gone

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> OnContinue();

    Ref<ZorvikText> _level;
    std::vector<Ref<ZorvikText>> _rewardLines; // the first line is the energy's
    Ref<engine::Animator> _animator;
    Task<> _animationPlaybackTask = DoneTask();
};
