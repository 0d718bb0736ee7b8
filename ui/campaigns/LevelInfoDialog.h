#pragma once
// The panel about a level: its enemies, its rewards, and the buttons to play it. It isn't a dialog on the stack, but
// part of a screen's template: "panel-level_info".
//
//     _levelInfo->SetBattleCallbacks(Callback::To<&LevelSelectScreen::OnBattle>(this), …);
//     co_await _levelInfo->ShowAsync("level_1_2", {});              // shows what the level can give
#include "battle/above/ILevelInfo.h"
#include "toolkit/ui/Tagger.h"
#include "widgets/Rewards.h"

class CurrencyWidget;
class LevelLootDisplayData;
class ThemedZorvikTextButton;

namespace data
{
struct LevelDataT;
}

namespace campaigns
{
class EnemyInfoCell;

class LevelInfoDialog : public engine::Component, public ILevelInfo
{
    REFLECTED(LevelInfoDialog)
  public:
    using Callback = Delegate<Task<>(const data::LevelDataT&)>; // the button waits for the task

    // Shows the panel once the level's record, rewards and preview have loaded.
    Task<> ShowAsync(std::string levelId, std::optional<net::Records<gamemsg::RewardT>> rewards) override;
    void Hide();
    void Refresh(); // updates the panel for the same level, visible or not
    void SetBattleCallbacks(Callback onBattle, Callback onAutobattle);
    const data::LevelDataT* Level() const { return _level; }

    void OnCreated() override;
    void OnDestroyed() override;

  private:
    using Loot = std::shared_ptr<const LevelLootDisplayData>;

    Task<bool> UpdateLevelInfo(); // returns false if Hide or a later update has cancelled it
    Task<> ShowPlace();
    void ShowAutoPlay();
    void ShowTexts();
    void ShowEnemies();
    void ShowRewards(const Loot& loot);
    Task<Loot> GetLoot();
    void OnDailyRollover();

    void OnLevelRewardsInfo();
    Task<> OnBattleButton();
    Task<> OnAutobattleButton();
    bool CanPay() const; // if not, tells the player how to get the energy

    const data::LevelDataT* _level = nullptr;
    std::optional<std::vector<LootReward>> _rewardsFromServer; // of the battle that was just won
    std::map<std::string, Loot> _levelRewardDisplayData;       // what each level can give, until the day ends
    Loot _shownLoot;
    bool _canAutoPlay = false;
    Callback _onBattle, _onAutoBattle;
    Turns _updates;

    std::string _completionStringId, _battleStringId, _recommendedLvlString; // text keys
    bool _canShowLevelRewardsButton = false;
    Ref<ZorvikText> _levelName, _description, _difficultyTagText, _completionText, _recommendedLvlText,
        _autobattleUnlockTip;
    Ref<engine::Image> _difficultyTagBackground, _recommendedLvlFrame;
    Ref<ThemedZorvikTextButton> _battleButton, _autobattleButton;
    Ref<ZorvikButton> _levelRewardsButton, _autobattleUpdatedWarning;
    Ref<TooltipContainer> _autobattleUnlockTipRoot;
    std::vector<Ref<RewardItemCell>> _rewardCells;
    std::vector<Ref<EnemyInfoCell>> _enemyIcons;
    Ref<EnemyTooltipContainer> _enemyTooltip;
    std::vector<Ref<engine::SceneObject>> _levelOkImages, _levelWarningImages;
    Ref<engine::SceneObject> _place; // holds a preview of the battlefield
    std::string _shownPlace;
    Ref<CurrencyWidget> _currencyWidget;
};
} // namespace campaigns
