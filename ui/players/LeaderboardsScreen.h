#pragma once
// All leaderboards that the player may see, each on one or two tabs: the player's tier, and the ladder of tiers.
#include "engine/assets/Template.h"
#include "engine/ui/Command.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/UIView.h"
#include "toolkit/ui/lists/GridBinding.h"
#include "ui/players/LeaderboardModels.h"
#include "widgets/Navigation.h"
#include "widgets/Tabs.h"

namespace players
{
class LeaderboardEntryViewModel : public ViewModel
{
    REFLECTED(LeaderboardEntryViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(std::string, Avatar)
    PROPERTY(std::string, PlayerName) // as the player typed it: only for labels without markup
    PROPERTY(int, PlayerLevel)
    PROPERTY(int, PlayerRank)
    PROPERTY(int, PlayerScore)
    PROPERTY(std::string, PlayerScoreIcon)
    PROPERTY(bool, IsLocalPlayer)
};

class LeaderboardDividerViewModel : public ViewModel
{
    REFLECTED(LeaderboardDividerViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(bool, IsDemotionDivider)
    PROPERTY(bool, IsPromotionDivider)
    PROPERTY(bool, IsRankDivider)
};

class LeaderboardTierEntryViewModel : public ViewModel
{
    REFLECTED(LeaderboardTierEntryViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Name) // translated
    PROPERTY(bool, IsCurrentTier)
    PROPERTY(bool, IsMaxTier)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
};

class LeaderboardHeaderViewModel : public ViewModel
{
    REFLECTED(LeaderboardHeaderViewModel)
  public:
    void SetModel(const Any& model) override; // takes a std::shared_ptr<const LeaderboardHeaderModel>
    void OnCreated() override;

    PROPERTY(std::string, Title) // translated, like the description
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Embellishment)
    PROPERTY(bool, EmbellishmentIsSet)
    PROPERTY(std::string, Frame)
    PROPERTY(std::string, Image)
    PROPERTY(bool, ShouldShowTimeLeft)
    PROPERTY(DateTime, ExpirationDate)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(bool, HasRewards)
    PROPERTY(bool, IsOfArena)
    PROPERTY(std::shared_ptr<engine::Command>, InfoButtonCommand)
    PROPERTY(std::shared_ptr<engine::Command>, ShowMeButtonCommand) // leads to the arena
    PROPERTY(std::shared_ptr<engine::Command>, ShowRewardsButtonCommand)

  private:
    Task<> OnInfoButtonCommand();
    Task<> OnShowMeButtonCommand();
    Task<> OnShowRewardsButtonCommand();

    std::shared_ptr<const LeaderboardHeaderModel> _header;
};

class LeaderboardsViewModel : public ViewModel
{
    REFLECTED(LeaderboardsViewModel)
  public:
    void OnCreated() override;

    Task<> Refresh(); // keeps the selected tab

    LIST_PROPERTY(std::shared_ptr<TabModel>, Tabs) // each contains a Leaderboard
    LIST_PROPERTY(LeaderboardEntry, LeaderboardEntries)
    PROPERTY(std::shared_ptr<const LeaderboardHeaderModel>, LeaderboardHeader)
    PROPERTY(bool, IsEmpty)          // there is no leaderboard to show
    PROPERTY(std::string, EmptyText) // why there is none
    PROPERTY(bool, IsUnranked)       // others are on the leaderboard, but not the player

  private:
    Task<> FetchData();
    void OnLeaderboardUpdated(const std::string& leaderboardId);
    Task<> FetchSingleLeaderboard(std::string leaderboardId);
    void OnDailyRolloverEvent();
    void OnQuestsRefreshed();
    void OnSessionResumed() { Refresh().Forget(); } // an expired session gets no leaderboards
    void OnLeaderboardTabPressed(const Any& data);
    void ShowTabs(int index);

    std::map<std::string, std::vector<Leaderboard>> _leaderboardMap;
    Ref<engine::ScrollView> _scroll;
    int _currentTabSelected = 0;
    Task<> _fetchOfAll = DoneTask(); // the latest fetch of all leaderboards
    Turns _fetches;
};

class LeaderboardsView : public UIView<LeaderboardsViewModel>
{
    REFLECTED(LeaderboardsView)
  protected:
    void OnInitialize() override;

  private:
    const engine::SceneObject* PickLeaderboardEntryTemplate(const Any& item) const;

    Ref<GridBinding> _leaderboardEntries; // its own cells show players
    engine::Share<engine::Template> _tierTemplate, _dividerTemplate;
};

class LeaderboardsScreenController : public ScreenController
{
    REFLECTED(LeaderboardsScreenController)
  public:
    Task<> WillBeginScreen(Any userData) override;
};
} // namespace players
