#include "widgets/RewardDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/TimeService.h"
#include "engine/motion/Animator.h"
#include "services/rewards/LevelLoot.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ShowDialog.h"

using namespace engine;

REFLECT(RewardsDialog, ScreenDialogController, Field(_scrollViewRoot), Field(_scrollViewContentRoot),
        Field(_centeredViewRoot), Field(_centeredViewContentRoot), Field(_rewardObject), Method(ClosePressed),
        Field(_centerItemsThreshold))
REFLECT(LevelRewardsDialog, ScreenDialogController, Field(_rewardsContentNode), Field(_rewardListTemplate))
REFLECT(AccountLevelUpDialog, ScreenDialogController, Field(_level), Field(_rewardLines), Method(OnContinue),
        Field(_animator))

// --- rewards that were just given

struct RewardsInitData
{
    std::vector<LootReward> rewards;
    Delegate<void()> onDone;
};

void RewardsDialog::Show(std::vector<LootReward> rewards, Delegate<void()> onDone)
{
    ShowDialog("ui-screen-rewards", RewardsInitData{std::move(rewards), std::move(onDone)});
}

Task<> RewardsDialog::Ask(std::vector<LootReward> rewards)
{
    return ShowDialogUntilGone("ui-screen-rewards", RewardsInitData{std::move(rewards), {}});
}

Task<> RewardsDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<RewardsInitData>();
    if (!data) return DoneTask();
    _onDone = data->onDone;
    if (!_rewardObject) return DoneTask();
    const bool scrolls = static_cast<int>(data->rewards.size()) > _centerItemsThreshold;
    _scrollViewRoot->SetActive(scrolls);
    _centeredViewRoot->SetActive(!scrolls);
    SceneObject* parent = (scrolls ? _scrollViewContentRoot : _centeredViewContentRoot).Get();
    for (const LootReward& reward : data->rewards)
    {
        auto* cell = Copy(*_rewardObject->Root(), parent)->Get<RewardItemCell>();
        if (!cell) break;
        cell->Init(static_cast<int>(_rewardItemCells.size()), {reward, true},
                   RewardItemCell::Selected::To<&RewardsDialog::OnSelected>(this));
        _rewardItemCells.emplace_back(cell);
    }
    return DoneTask();
}

void RewardsDialog::OnSelected(int index, RewardItemCell&)
{
    _selectedRewardIndex = index == _selectedRewardIndex ? -1 : index;
    for (const auto& cell : _rewardItemCells)
        if (cell) cell->SetSelected(cell->Index() == _selectedRewardIndex);
}

void RewardsDialog::ClosePressed()
{
    PopDialog(true).Forget();
    std::exchange(_onDone, {})(); // if this opens a dialog, that waits until the current one has closed
}

// A tap outside the dialog must not leave the caller waiting forever.
Task<> RewardsDialog::DialogDidCancel()
{
    ClosePressed();
    return DoneTask();
}

// --- rewards that a level can give

void LevelRewardsDialog::Show(std::shared_ptr<const LevelLootDisplayData> lootDisplayGroups)
{
    ShowDialog("ui-screen-level_rewards", std::move(lootDisplayGroups));
}

Task<> LevelRewardsDialog::OnBeginScreen(Any userData)
{
    _lootDisplayData = userData.GetOr(std::shared_ptr<const LevelLootDisplayData>());
    UpdateRewardsLists();
    DailyRolloverEvent::RegisterListener<&LevelRewardsDialog::OnDailyRollover>(this);
    return DoneTask();
}

void LevelRewardsDialog::UpdateRewardsLists()
{
    if (!_lootDisplayData)
    {
        Logger::Warning("Level Rewards Dialog: Invalid Loot Display Data!", Owner::Tag10, {},
                        ReportingMethod::LocalOnly);
        return;
    }
    if (!_rewardListTemplate) return;
    using Category = LootReward::Category;
    const std::pair<const char*, std::vector<Category>> rows[] = {
        {"One Time Drops", {Category::FirstClear, Category::ThreeStar}},
        {"Special Drops", {Category::Limited, Category::TimespanLimited}},
        {"Regular Drops", {Category::Regular}},
        {"Extra Drops", {Category::Extra}}};
    std::vector<LootDisplayData> shown; // the rewards of all rows
    for (const auto& [title, categories] : rows)
    {
        const std::size_t start = shown.size();
        for (const Category category : categories)
            for (LootDisplayData& item : _lootDisplayData->GetItemsFromCategory(category))
                shown.push_back(std::move(item));
        if (shown.size() == start) continue;
        if (auto* row = Copy(*_rewardListTemplate->Root(), _rewardsContentNode.Get())->Get<RewardListContainer>())
            row->Init(title, static_cast<int>(start), shown,
                      RewardItemCell::Selected::To<&LevelRewardsDialog::OnSelected>(this));
    }
}

void LevelRewardsDialog::Select(int index, RewardItemCell* cell)
{
    const bool isAgain = index >= 0 && index == _selectedItem;
    if (_selectedItemCell) _selectedItemCell->SetSelected(false);
    _selectedItem = isAgain ? -1 : index;
    _selectedItemCell = _selectedItem < 0 ? nullptr : cell;
    if (_selectedItemCell) _selectedItemCell->SetSelected(true);
}

void LevelRewardsDialog::OnPointerDown(PointerEvent&)
{
    Select(-1, nullptr);
}

// --- rewards of a new account level

Task<> AccountLevelUpDialog::Ask(int level)
{
    return ShowDialogUntilGone("ui-screen-account_level_up", level);
}

Task<> AccountLevelUpDialog::OnBeginScreen(Any userData)
{
    const std::string level = std::to_string(userData.GetOr(0));
    _level->SetText(level);
    const auto* row = Row<SO_AccountLevelData>(level);
    std::vector<std::string> lines(1);
    if (row)
    {
        lines[0] = Translate("label_energy_cap_increased", row->EnergyCap);
        for (const LootReward& reward : Parsing::ParseLootRewardsList(row->Rewards))
        {
            const auto* currency =
                reward.Type == LootReward::LootType::Currency ? Currency::GetData(reward.Id) : nullptr;
            if (!currency) continue;
            const std::string sprite = "<sprite name=" + currency->InlineSprite.Str() + ">";
            lines.push_back(Translate("label_level_up_currency_reward", reward.Amount, sprite));
        }
    }
    for (std::size_t i = 0; i < _rewardLines.size(); i++)
    {
        if (!_rewardLines[i]) continue;
        _rewardLines[i]->Host()->SetActive(i < lines.size());
        if (i < lines.size()) _rewardLines[i]->SetText(lines[i]);
    }
    _animationPlaybackTask = PlayAndWaitForAnimation(_animator, "AccountLevelUp");
    return DoneTask();
}

Task<> AccountLevelUpDialog::OnContinue()
{
    co_await WhenAny(_animationPlaybackTask);
    co_await PopDialog(true);
}

// --- for developers

static const DebugCommand showRewards{
    "Show rewards screen", "Show the rewards screen with some fake items for testing, input is the number of rewards",
    [](std::string input) {
        int count = 0;
        if (!StandardParser::ParseInt(input, count)) count = 20;
        std::vector<LootReward> rewards;
        for (int i = 1; i <= count; i++) rewards.emplace_back(LootReward::LootType::Currency, "energy", i);
        RewardsDialog::Show(std::move(rewards));
        return DoneTask();
    }};
