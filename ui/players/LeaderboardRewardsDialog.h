#pragma once
// The dialog with the rewards of each rank or tier.
//
//     LeaderboardRewardsDialogController::Show(tab->Header).Forget();
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/players/LeaderboardModels.h"

namespace players
{
struct LeaderboardRewardGroupModel
{
    data::LeaderboardRewardType RewardType{};
    int MinRank = 0, MaxRank = 0;
    LeaderboardRewards Rewards;
};

class LeaderboardRewardsGroupViewModel : public ViewModel
{
    REFLECTED(LeaderboardRewardsGroupViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(std::string, RankTitle)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, GroupRewards)
};

class LeaderboardViewModel : public ViewModel
{
    REFLECTED(LeaderboardViewModel)
  public:
    void SetModel(const Any& model) override; // takes a std::shared_ptr<const LeaderboardHeaderModel>

    PROPERTY(std::string, Title) // translated, like the description
    PROPERTY(std::string, Description)
    LIST_PROPERTY(std::shared_ptr<LeaderboardRewardGroupModel>, RewardGroups)
};

class LeaderboardRewardsDialogController : public ScreenDialogController
{
    REFLECTED(LeaderboardRewardsDialogController)
  public:
    static Task<> Show(std::shared_ptr<const LeaderboardHeaderModel> header);

    Task<> WillBeginScreen(Any userData) override;
    void EndScreen() override;

  private:
    void OnDailyRollover() { DialogDidCancel().Forget(); }

    Ref<LeaderboardViewModel> _leaderboardViewModel;
};
} // namespace players
