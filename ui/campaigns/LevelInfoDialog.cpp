#include "ui/campaigns/LevelInfoDialog.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "battle/game/AutoPlayService.h"
#include "engine/assets/Template.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Image.h"
#include "services/above/IDialogs.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/rewards/LevelLoot.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "ui/campaigns/TeamScore.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/RewardDialogs.h"

using namespace engine;

namespace campaigns
{
REFLECT(LevelInfoDialog, Component, Field(_completionStringId), Field(_battleStringId), Field(_recommendedLvlString),
        Field(_canShowLevelRewardsButton), Field(_levelName), Field(_description), Field(_difficultyTagText),
        Field(_completionText), Field(_recommendedLvlText), Field(_autobattleUnlockTip),
        Field(_difficultyTagBackground), Field(_battleButton), Field(_autobattleButton), Field(_levelRewardsButton),
        Field(_autobattleUpdatedWarning), Field(_autobattleUnlockTipRoot), Field(_rewardCells), Field(_enemyIcons),
        Field(_enemyTooltip), Field(_levelOkImages), Field(_levelWarningImages), Field(_place), Field(_currencyWidget),
        Field(_recommendedLvlFrame), Method(OnLevelRewardsInfo), Method(OnBattleButton), Method(OnAutobattleButton))

static void Set(const Ref<ZorvikText>& text, const std::string& value)
{
    if (text) text->SetText(value);
}

void LevelInfoDialog::OnCreated()
{
    DailyRolloverEvent::RegisterListener<&LevelInfoDialog::OnDailyRollover>(this);
}

void LevelInfoDialog::OnDestroyed()
{
    if (_enemyTooltip) Destroy(_enemyTooltip->Host()); // tooltips may lie above all screens, outside the panel
    if (_autobattleUnlockTipRoot) Destroy(_autobattleUnlockTipRoot->Host());
}

void LevelInfoDialog::SetBattleCallbacks(Callback onBattle, Callback onAutobattle)
{
    _onBattle = std::move(onBattle);
    _onAutoBattle = std::move(onAutobattle);
}

Task<> LevelInfoDialog::ShowAsync(std::string levelId, std::optional<net::Records<gamemsg::RewardT>> rewards)
{
    _level = ::Level::GetLevelData(levelId);
    _rewardsFromServer.reset();
    if (rewards) _rewardsFromServer = LootReward::BuildFromServerRewards(*rewards);
    if (!_level || !co_await UpdateLevelInfo()) co_return;
    Host()->SetActive(true);
}

void LevelInfoDialog::Hide()
{
    (void)_updates.Next(); // cancels a running update
    The<TooltipManager>().ClearTooltipIfChildIsTarget(Host());
    Host()->SetActive(false);
}

void LevelInfoDialog::Refresh()
{
    if (_level) UpdateLevelInfo().Forget();
}

void LevelInfoDialog::OnDailyRollover()
{
    _levelRewardDisplayData.clear();
    The<TooltipManager>().ClearTooltip();
    Refresh();
}

// --- what the panel shows

Task<bool> LevelInfoDialog::UpdateLevelInfo()
{
    const auto turn = _updates.Next();
    const data::LevelDataT* level = _level;
    Loot loot;
    ReadOnlyLevelRunInfo run;
    const char* progress = "its record";
    try
    {
        if (const auto runs = co_await The<WorldService>().GetLevelRunInfo({level->Id.Str()}); !runs.empty())
            run = runs.front();
        progress = "its rewards";
        loot = co_await GetLoot();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "LevelInfoDialog UpdateLevelInfo", Owner::Default,
                          {{"progress", progress}, {"levelId", level->Id.Str()}});
    }
    co_await ShowPlace();
    if (!turn.IsLatest()) co_return false;
    ShowAutoPlay();
    ShowTexts();
    ShowEnemies();
    ShowRewards(loot);
    const TimeSpan best = run.GetBestPlayDuration();
    Set(_completionText, best > TimeSpan() ? Translate(_completionStringId, best.Minutes(), best.Seconds()) : "");
    co_return true;
}

// Shows a preview of the battlefield: "scene-shore" for a level whose view is "shore".
Task<> LevelInfoDialog::ShowPlace()
{
    const auto gameplay = LevelUtility::GetGameplayLevelData(_level->Id.Str(), The<AbGameDataService>());
    std::string address = "scene-" + (gameplay ? gameplay->ViewAsset(0) : "");
    if (!_place || address == _shownPlace || !Engine::Current()->Part<Assets>().Exists(address)) co_return;
    const auto scene = co_await LoadForWidget<Template>(Host(), address, "ui_menus");
    if (!scene || !_place || address == _shownPlace) co_return;
    for (std::size_t i = 0; i < _place->ChildCount(); i++) Destroy(_place->Child(i));
    Copy(*scene->Root(), _place.Get());
    _shownPlace = std::move(address);
}

void LevelInfoDialog::ShowAutoPlay()
{
    using Status = battle::AutoPlayService::LogStatus;
    const Status status = The<battle::AutoPlayService>().GetLevelAutoStatus(_level->Id.Str());
    _canAutoPlay = status == Status::PresentAndValid;
    SetShown(_autobattleUpdatedWarning, status == Status::LogDeprecated || status == Status::HeroDestroyed);
    SetShown(_autobattleButton, _level->Autoplayable);
    if (_autobattleButton) _autobattleButton->SetTheme(_canAutoPlay ? "button-secondary" : "button-disabled");
    const char* tip = status == Status::LogDeprecated   ? "auto_unlock_tip_outdated"
                      : status == Status::HeroDestroyed ? "auto_unlock_tip_hero_destroyed"
                                                        : "auto_unlock_tip";
    Set(_autobattleUnlockTip, Translate(tip));
}

void LevelInfoDialog::ShowTexts()
{
    Set(_levelName, ::Level::GetLevelNumberAndTitle(*_level));
    Set(_description, ::Level::GetLevelDescription(*_level));
    const auto tag = ::Level::GetDifficultyTag(*_level);
    SetShown(_difficultyTagBackground, tag.has_value());
    if (tag && _difficultyTagBackground) _difficultyTagBackground->SetColor(tag->background);
    Set(_difficultyTagText, tag ? tag->text : "");

    if (_battleButton)
    {
        _battleButton->SetText(::Level::ReplaceEnergyTextVariables(Translate(_battleStringId), _level));
        const bool isHighest =
            ::Level::GetLevelIndex(*_level) == The<WorldService>().GetCampaignProgress(_level->CampaignId);
        if (auto* tagger = _battleButton->Host()->Get<Tagger>())
            tagger->SetTagInfo(Tag::LevelSelect_BattleButton, isHighest ? "highest" : "");
    }
    if (_currencyWidget) _currencyWidget->ResetTargetCurrency(::Level::GetLevelEnergyType(*_level));

    const int recommended = RecommendedScore(*_level);
    if (_recommendedLvlFrame) _recommendedLvlFrame->SetEnabled(recommended);
    Set(_recommendedLvlText, recommended ? Translate(_recommendedLvlString, recommended, "?") : "");
    const bool isReady = Campaigns::DoesMeetRecomendations(*_level);
    SetShown(_levelOkImages, recommended && isReady);
    SetShown(_levelWarningImages, recommended && !isReady);
}

void LevelInfoDialog::ShowEnemies()
{
    const auto enemies = EnemiesOf(*_level);
    for (std::size_t i = 0; i < _enemyIcons.size(); i++)
        _enemyIcons[i]->InitWithEnemyData(i < enemies.size() ? &enemies[i] : nullptr, _enemyTooltip.Get());
}

Task<LevelInfoDialog::Loot> LevelInfoDialog::GetLoot()
{
    const data::LevelDataT* level = _level;
    if (_rewardsFromServer) co_return LevelLoot::GetLevelServerRewardsDisplayData(*_rewardsFromServer);
    if (const auto known = _levelRewardDisplayData.find(level->Id.Str()); known != _levelRewardDisplayData.end())
        co_return known->second;
    const Loot loot = co_await LevelLoot::GetLevelPotentialRewardsDisplayData(level);
    if (loot) _levelRewardDisplayData[level->Id.Str()] = loot;
    co_return loot;
}

void LevelInfoDialog::ShowRewards(const Loot& loot)
{
    SetShown(_levelRewardsButton, _level->ShowRewardsButton && _canShowLevelRewardsButton);
    _shownLoot = loot;
    if (!loot) return Logger::Warning("RewardDisplayData is null, update rewards failed", Owner::Default);
    const auto rewards = loot->GetAllCollapsedAndSorted(!_rewardsFromServer);
    for (std::size_t i = 0; i < _rewardCells.size(); i++)
    {
        SetShown(_rewardCells[i], i < rewards.size());
        if (i < rewards.size()) _rewardCells[i]->Init(static_cast<int>(i), rewards[i]);
    }
    // Five rewards fill the row; more are scaled down to fit.
    const std::size_t count = std::min(rewards.size(), _rewardCells.size());
    const float scale = count > 5 ? 5.0f / static_cast<float>(count) : 1;
    if (count > 0) _rewardCells.front()->Host()->Parent()->SetLocalScale({scale, scale, 1});
}

// --- what the player does

void LevelInfoDialog::OnLevelRewardsInfo()
{
    if (_shownLoot) LevelRewardsDialog::Show(_shownLoot);
}

bool LevelInfoDialog::CanPay() const
{
    const std::string energy = ::Level::GetLevelEnergyType(*_level);
    if (energy.empty() || The<WalletService>().HasCurrency(energy, ::Level::GetLevelEnergyCost(*_level))) return true;
    The<IDialogs>().ShowNotEnoughCurrency(energy, ::Level::GetLevelEnergyCost(*_level)).Forget();
    return false;
}

Task<> LevelInfoDialog::OnBattleButton()
{
    const auto& world = The<WorldService>();
    if (::Level::IsDungeon(*_level) && !world.IsCampaignAvailable(_level->CampaignId))
        GenericDialog::Show("title_dungeon_closed", "desc_dungeon_closed");
    else if (!world.IsCampaignLevelUnlocked(_level->CampaignId, ::Level::GetLevelIndex(*_level)))
        GenericDialog::Show("title_level_locked", "desc_level_locked");
    else if (CanPay())
        return _onBattle(*_level);
    return DoneTask();
}

Task<> LevelInfoDialog::OnAutobattleButton()
{
    if (_canAutoPlay) return CanPay() ? _onAutoBattle(*_level) : DoneTask();
    The<TooltipManager>().ShowCustomTooltip(_autobattleButton->Host(), _autobattleUnlockTipRoot.Get(), {}, "", "");
    return DoneTask();
}
} // namespace campaigns
