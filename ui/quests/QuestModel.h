#pragma once
// A quest as all screens show it, made of its row and of how far the player has come.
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
    // With whole numbers, or as many decimals as the row says.
    enum class Progress
    {
        Exact,
        Rounded
    };

    std::string Id;
    const data::QuestDataT* Data = nullptr;
    std::string GoToLocation;          // empty where it is locked, or there is none
    std::string LocationLockedMessage; // a key
    std::vector<std::shared_ptr<RewardModel>> Rewards;
    float MaxProgress = 0, CurrentProgress = 0; // never above the most
    bool IsFinished = false;                    // by its exact progress: what is shown may be rounded up
    bool HasBeenClaimed = false;
    bool IsUnlocked = true; // it can be collected as soon as it is finished
    LiveEventService::Event LiveEventModel;
    bool IsGroupChild = false, IsLastGroupChild = false; // on the older screen, below the head of its group

    bool CanBeCollected() const { return IsFinished && IsUnlocked && !HasBeenClaimed; }

    static std::shared_ptr<QuestModel> Make(const QuestInstance& quest, Progress progress = Progress::Exact);

    // What was granted, but for the points of the meters: those are seen there.
    static std::vector<LootReward> WithoutPoints(std::vector<LootReward> rewards);

    // By the operation of a row: "divide", "1000", "1".
    static float ApplyProgressOperationToValue(float value, const std::vector<Text>& operation, Progress progress);
};

using QuestRow = std::shared_ptr<QuestModel>;
} // namespace quests
