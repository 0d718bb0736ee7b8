#pragma once
// The arena: the player's rank and its rewards, the enemies that will attack, and the buttons to start a match.
//
//     ShowRoute("ui-screen-pvp_home", NavigationInstruction::From("resume_match")).Forget();
#include "engine/ui/Command.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/players/LeaderboardModels.h"
#include "widgets/Navigation.h"

namespace data
{
struct LevelDataT;
}

namespace matchmaking
{
class LevelInfoView;

class PvPHomeViewModel : public ViewModel
{
    REFLECTED(PvPHomeViewModel)
  public:
    void OnCreated() override;
    void OnDisabled() override;

    Task<> FetchData();
    void ScreenWillAppear(); // starts to measure the ping to the match servers
    void ScreenWillDisappear();
    Task<> CheckLeaderboardSeasonStatus();
    bool IsDoneLoading() const { return _isDoneLoadingLevelInfo; }

    PROPERTY(std::string, CurrentTierIcon)
    PROPERTY(std::string, CurrentRankText)
    PROPERTY(std::string, CurrentScoreText)
    PROPERTY(std::string, BgImage)
    PROPERTY(std::string, PingText)
    PROPERTY(bool, IsDevBuild) // always false: hides the parts for developers
    PROPERTY(bool, LeaderboardIsAvailable)
    PROPERTY(bool, NeedsToJoinLeaderboard) // the player has no score yet
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(std::shared_ptr<engine::Command>, GoToShopCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLeaderboardsCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLeaderboardRewardsCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToLocation3Command)

  private:
    bool HasLeaderboard() const { return _leaderboard != nullptr; }
    Task<> GoToShop();
    Task<> GoToLeaderboards();
    Task<> GoToLeaderboardRewards();
    Task<> GoToTrials();
    Task<> Ping();
    void Refresh() { FetchData().Forget(); }
    void ShowWeek(); // shows the event's enemies, and when its ranking resets
    void OnLevelInfoLoaded(const data::LevelDataT* level) { _isDoneLoadingLevelInfo = level == _level; }

    players::Leaderboard _leaderboard;
    Turns _fetches, _pings, _seasonChecks;
    Ref<LevelInfoView> _levelInfo;
    const data::LevelDataT* _level = nullptr; // null while the arena is closed
    bool _isDoneLoadingLevelInfo = false;
};

class PVPHomeScreenController : public ScreenController, public INavigatable, public ITutorialLoader
{
    REFLECTED(PVPHomeScreenController)
  public:
    Task<> OnPreloadScreen(Any userData) override;
    Task<> WillBeginScreen(Any userData) override;
    Task<> ScreenWillAppear(bool isFirstAppearance) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void ScreenWillDisappear() override;

    Task<bool> TryNavigate(std::string key, Instruction instruction) override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

  private:
    Task<> CheckTutorial(Any userData);
    Task<> GoBack();

    Ref<PvPHomeViewModel> _viewModel;
    Ref<engine::SceneObject> _devBotButton; // never shown to players
};
} // namespace matchmaking
