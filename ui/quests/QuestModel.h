#pragma once
// A quest as all screens show it, built from its row and the player's progress.
//
//     auto model = QuestModel::Make(*quests->GetQuestInstance(id));
//     if (model && model->CanBeCollected()) …
#include "ZorvikCore/Text.h"
#include "services/calendars/LiveEventService.h"
#include "services/quests/QuestService.h"

struct RewardModel;

namespace quests
{
struct QuestModel
{
    // Rounded numbers have as many decimals as the row says, by default none.
    enum class Progress
    {
        Exact,
        Rounded
    };

    std::string Id;
    const data::QuestDataT* Data = nullptr;
    std::string GoToLocation;          // empty if the place is locked, or there is none
    std::string LocationLockedMessage; // a text key
    std::vector<std::shared_ptr<RewardModel>> Rewards;
    float MaxProgress = 0, CurrentProgress = 0; // the progress is never above its maximum
    bool IsFinished = false;                    // by the exact progress: the shown one may be rounded up
    bool HasBeenClaimed = false;
    bool IsUnlocked = true; // whether the quest can be collected once it is finished
    LiveEventService::Event LiveEventModel;
    bool IsGroupChild = false, IsLastGroupChild = false; // the older screen lists quests below their group's head

    bool CanBeCollected() const { return IsFinished && IsUnlocked && !HasBeenClaimed; }

    static std::shared_ptr<QuestModel> Make(const QuestInstance& quest, Progress progress = Progress::Exact);

    // Removes points from the rewards, since the meters show them anyway.
    static std::vector<LootReward> WithoutPoints(std::vector<LootReward> rewards);

    // Applies a row's operation to a value: {"divide", "1000", "1"} divides by 1000, with one decimal if Rounded.
    static float ApplyProgressOperationToValue(float value, const std::vector<Text>& operation, Progress progress);
};

using QuestRow = std::shared_ptr<QuestModel>;
} // namespace quests
