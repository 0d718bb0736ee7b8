#pragma once
// Tells about a level: which enemies wait there, what there is to win, and the way into the battle. The panel is a part
// of its screen's template, "panel-level_info", and no dialog of the stack.
//
//     _levelInfo->SetBattleCallbacks(Callback::To<&LevelSelectScreen::OnBattle>(this), …);
//     co_await _levelInfo->ShowAsync("level_1_2", {});              // what the level can give, or what it gave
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
    using Callback = Delegate<Task<>(const data::LevelDataT&)>; // awaited by the button

    // The panel is seen when all its contents are there.
    Task<> ShowAsync(std::string levelId, std::optional<net::Records<gamemsg::RewardT>> rewards) override;
    void Hide();
    void Refresh(); // shows the same level anew, seen or not
    void SetBattleCallbacks(Callback onBattle, Callback onAutobattle);
    const data::LevelDataT* Level() const { return _level; }

    void OnCreated() override;
    void OnDestroyed() override;

  private:
    using Loot = std::shared_ptr<const LevelLootDisplayData>;

    Task<bool> UpdateLevelInfo(); // false if the panel is about another level by now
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
    bool CanPay() const; // otherwise the player is told how to get the energy

    const data::LevelDataT* _level = nullptr;
    std::optional<std::vector<LootReward>> _rewardsFromServer; // of the battle that was just won
    std::map<std::string, Loot> _levelRewardDisplayData;       // what levels can give, until the day ends
    Loot _shownLoot;
    bool _canAutoPlay = false;
    Callback _onBattle, _onAutoBattle;
    Turns _updates;

    std::string _completionStringId, _battleStringId, _recommendedLvlString; // keys of texts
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
    Ref<engine::SceneObject> _place; // of a glimpse of the battlefield
    std::string _shownPlace;
    Ref<CurrencyWidget> _currencyWidget;
};
} // namespace campaigns
