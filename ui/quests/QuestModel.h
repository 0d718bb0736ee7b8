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
    // Numbers are whole, or have as many decimals as the row says.
    enum class Progress
    {
        Exact,
        Rounded
    };

    std::string Id;
    const data::QuestDataT* Data = nullptr;
    std::string GoToLocation;          // empty where the place is locked, or there is none
    std::string LocationLockedMessage; // a key
    std::vector<std::shared_ptr<RewardModel>> Rewards;
    float MaxProgress = 0, CurrentProgress = 0; // the progress is never above its maximum
    bool IsFinished = false;                    // by the exact progress: the shown one may be rounded up
    bool HasBeenClaimed = false;
    bool IsUnlocked = true; // once finished, the quest can be collected
    LiveEventService::Event LiveEventModel;
    bool IsGroupChild = false, IsLastGroupChild = false; // on the older screen, quests stand below their group's head

    bool CanBeCollected() const { return IsFinished && IsUnlocked && !HasBeenClaimed; }

    static std::shared_ptr<QuestModel> Make(const QuestInstance& quest, Progress progress = Progress::Exact);

    // Leaves out the points of the meters, which are seen there.
    static std::vector<LootReward> WithoutPoints(std::vector<LootReward> rewards);

    // Changes a value by the operation of a row: "divide", "1000", "1".
    static float ApplyProgressOperationToValue(float value, const std::vector<Text>& operation, Progress progress);
};

using QuestRow = std::shared_ptr<QuestModel>;
} // namespace quests
