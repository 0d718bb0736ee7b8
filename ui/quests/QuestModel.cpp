#include "ui/quests/QuestModel.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "services/rewards/LootReward.h"
#include "services/rewards/Parsing.h"
#include "widgets/NavigationController.h"
#include "widgets/Rewards.h"
#include <algorithm>
#include <cmath>

namespace quests
{
static float Rounded(float value, int decimals)
{
    const double scale = std::pow(10.0, decimals);
    return static_cast<float>(std::nearbyint(static_cast<double>(value) * scale) / scale); // halves round to even
}

float QuestModel::ApplyProgressOperationToValue(float value, const std::vector<Text>& operation, Progress progress)
{
    float operand = 0;
    const bool hasOperand = operation.size() > 1 && StandardParser::ParseFloat(operation[1], operand);
    // A word in all caps is not an operation.
    if (hasOperand &&
        std::ranges::any_of(operation[0].Str(), [](char letter) { return letter >= 'a' && letter <= 'z'; }))
    {
        const std::string name = ToLower(operation[0]);
        if (name == "divide" && operand != 0) value /= operand;
        if (name == "multiply") value *= operand;
        if (name == "add") value += operand;
        if (name == "subtract") value -= operand;
    }
    if (progress == Progress::Exact) return value;
    int decimals = 0;
    if (operation.size() > 2) StandardParser::ParseInt(operation[2], decimals);
    return Rounded(value, decimals);
}

static LiveEventService::Event FindEvent(const std::string& id)
{
    if (id.empty()) return nullptr;
    const auto& active = The<LiveEventService>().GetActiveEvents();
    const auto found = std::ranges::find(active, id, [](const auto& event) { return event->Id; });
    return found == active.end() ? nullptr : *found;
}

QuestRow QuestModel::Make(const QuestInstance& quest, Progress progress)
{
    const auto* row = Quest::GetData(quest.Id);
    const auto& service = The<QuestService>();
    if (!row) return nullptr;
    const auto shown = [&](int value) {
        return ApplyProgressOperationToValue(static_cast<float>(value), row->ProgressBarOperation, progress);
    };
    auto model = std::make_shared<QuestModel>();
    model->Id = quest.Id;
    model->Data = row;
    if (!row->GoToLocation.Str().empty())
    {
        const auto way = GoToLocationHelper::TryGetNavigation(row->GoToLocation.Str());
        model->GoToLocation = way.nav;
        model->LocationLockedMessage = way.lockMessage;
    }
    model->Rewards = RewardModel::FromLootRewards(Parsing::ParseLootRewardsList(row->Reward));
    model->HasBeenClaimed = service.IsQuestCollected(quest.Id);
    model->IsUnlocked = model->HasBeenClaimed || service.IsQuestCollectableUnlocked(*row);
    model->IsFinished = model->HasBeenClaimed || quest.Progress >= row->ObjectiveValue;
    model->MaxProgress = shown(row->ObjectiveValue);
    model->CurrentProgress =
        model->HasBeenClaimed ? model->MaxProgress : std::min(shown(quest.Progress), model->MaxProgress);
    model->LiveEventModel = FindEvent(row->EventId.Str());
    return model;
}

std::vector<LootReward> QuestModel::WithoutPoints(std::vector<LootReward> rewards)
{
    std::erase_if(rewards, [](const LootReward& reward) {
        return reward.Type == LootReward::LootType::Currency &&
               (reward.Id == "daily_currency" || reward.Id == "weekly_currency");
    });
    return rewards;
}
} // namespace quests
