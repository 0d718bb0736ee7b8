#pragma once
// The rewards for the player's stars: a bar for each category and difficulty, which shows one part at a time. Each bar
// updates after every claim.
//
//     { "template": "widget-star_progression", "name": "Stars" }
//     co_await _starProgression->FetchData(data::LevelCategory::Story, data::Difficulty::Normal);
#include "KeltoGameDataTypes/Enums.h"
#include "engine/ui/Command.h"
#include "services/campaigns/Level.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"

struct LootReward;
struct RewardModel;

struct StarRewardClaimed : Event<StarRewardClaimed, const std::vector<LootReward>&>
{
};

namespace campaigns
{
struct StarRewardModel
{
    std::string Id; // names its row in SO_StarRewardsData
    int DisplayOrder = 0;
    std::shared_ptr<RewardModel> Reward;
    ChapterStarReward::RewardState RewardState{};
    int StarCount = 0;        // the player's stars in this category and difficulty
    int TargetStarCount = 0;  // needed for this reward
    int MinimumStarCount = 0; // needed for the previous reward
};

struct StarRewardGroupModel
{
    std::string Id;
    int GroupNumber = 0;
    data::LevelCategory Category{};
    data::Difficulty Difficulty{};
    int StarCount = 0;    // the player's stars in this category and difficulty
    int MaxStarCount = 0; // needed for all rewards of the group
    std::vector<std::shared_ptr<StarRewardModel>> Rewards;
};

using StarRewardGroups = std::map<std::string, std::shared_ptr<StarRewardGroupModel>>;

class StarProgressionViewModel : public ViewModel
{
    REFLECTED(StarProgressionViewModel)
  public:
    Task<> FetchData(data::LevelCategory category, data::Difficulty difficulty);
    static StarRewardGroups GetStarGroupList(int starCount, data::LevelCategory category, data::Difficulty difficulty);

    void OnCreated() override;

    PROPERTY(int, CurrentStarCount)
    PROPERTY(int, MaxStarCount)
    PROPERTY(int, CurrentStarGroup) // from 1, in the order of their ids
    PROPERTY(int, MaxGroupCount)
    PROPERTY(bool, IsStarProgressionActive)
    PROPERTY(bool, IsStarProgressionShown, true) // false while the panel about a level takes its place
    PROPERTY(std::string, StarLabel)
    PROPERTY(std::string, GroupLabel)
    LIST_PROPERTY(std::shared_ptr<StarRewardGroupModel>, GroupList)
    LIST_PROPERTY(std::shared_ptr<StarRewardModel>, RewardList)
    PROPERTY(std::shared_ptr<engine::Command>, HelpCommand)

  private:
    void OnLevelInfoNodeSelected(const data::LevelDataT* level);
    void OnStarRewardClaimed(const std::vector<LootReward>& rewards);
    void OnSessionResumed(); // loads the stars again: without a session, they are unknown
    Task<> OnHelp();

    data::LevelCategory _category{};
    data::Difficulty _difficulty{};
    Turns _fetches;
};

class StarProgressRewardViewModel : public ViewModel
{
    REFLECTED(StarProgressRewardViewModel)
  public:
    void SetModel(const Any& reward) override;
    void OnCreated() override;

    PROPERTY(std::string, StarRewardId)
    PROPERTY(int, StarCount)
    PROPERTY(int, MinimumStarCount)
    PROPERTY(int, TargetStarCount)
    PROPERTY(float, Progress) // from the previous reward to this one, 0 to 1
    PROPERTY(std::string, RequirementText)
    PROPERTY(bool, HasBeenCollected)
    PROPERTY(bool, CanBeCollected)
    PROPERTY(std::shared_ptr<RewardModel>, Reward)
    PROPERTY(std::shared_ptr<engine::Command>, ClaimStarRewardCommand)

  private:
    Task<> OnClaimStarReward();
};

class StarRewardsGroupListViewModel : public ViewModel
{
    REFLECTED(StarRewardsGroupListViewModel)
  public:
    void SetModel(const Any& group) override;

    LIST_PROPERTY(std::shared_ptr<StarRewardModel>, GroupRewards)
    PROPERTY(int, GroupNumber, 1)
    PROPERTY(std::string, PartTitle)
    PROPERTY(std::string, StarLabel)
};

// The dialog with the story's three bars and all their parts. Each bar opens at the player's current part.
class StarProgressionHelpDialog : public ScreenDialogController
{
    REFLECTED(StarProgressionHelpDialog)
  public:
    Task<> OnPreloadScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

  private:
    Ref<StarProgressionViewModel> _normalStarProgressionViewModel, _hardStarProgressionViewModel,
        _expertStarProgressionViewModel;
};
} // namespace campaigns
