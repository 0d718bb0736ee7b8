#pragma once
// The result of a match, or of a battle against the computer in the same mode: who has won, the statistics, and the
// rewards.
#include "battle/above/IMatchScreens.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Command.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/matchmaking/BattleStatistics.h"
#include "ui/matchmaking/PlayerInfo.h"
#include "widgets/Navigation.h"
#include "widgets/Rewards.h"

namespace matchmaking
{
class PVPGameOverViewModel : public ViewModel
{
    REFLECTED(PVPGameOverViewModel)
  public:
    void OnCreated() override;

    Task<> FetchData(battle::MatchResult result);

    PROPERTY(std::string, ResultText)
    PROPERTY(std::shared_ptr<engine::Command>, GoToPvpHomeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToHomeCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToTeamEditCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToRetryCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToRetryCampaignCommand)
    PROPERTY(std::shared_ptr<engine::Command>, GoToMapCommand)
    LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)
    PROPERTY(int, TrophiesEarned)
    PROPERTY(PlayerInfo, LeftPlayerInfo)
    PROPERTY(PlayerInfo, RightPlayerInfo)
    PROPERTY(BattleRecord, Log)
    PROPERTY(bool, LocalPlayerWon)
    PROPERTY(bool, WasAi)
    PROPERTY(bool, WasAiCampaign) // the battle was on a map, not in the arena
    PROPERTY(bool, WasAiNonCampaign)
    PROPERTY(bool, WasAiCampaignVictory)
    PROPERTY(bool, WasAiCampaignDefeat)

  private:
    Task<> FetchRewards(std::string matchId);
    void SetRewards(std::vector<std::shared_ptr<RewardModel>> rewards, int trophies);
    void AddFakeRewards(std::vector<std::shared_ptr<RewardModel>>&) const {} // there are no fake rewards

    Task<> GoToPvpHome();
    Task<> GoToHome();
    Task<> GoToTeamEdit();
    Task<> GoToRetryCampaign();
    Task<> GoToMap();

    std::string _levelId;
};

// Names the timeline that plays while the screen is presented.
class PvpGameOverScreenTimelineInterface : public engine::Component
{
    REFLECTED(PvpGameOverScreenTimelineInterface)
  public:
    Ref<engine::TimelinePlayer> director;
};

class PVPGameOverDialogController : public ScreenDialogController, public ITutorialLoader
{
    REFLECTED(PVPGameOverDialogController)
  public:
    static Task<> Show(battle::MatchResult result); // ends when the dialog has opened

    Task<> OnPreloadScreen(Any result) override;
    // The back button does nothing: the player leaves by one of the dialog's buttons.
    Task<bool> OnBackButtonClicked() override { return DoneTask(true); }

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::Combat; }
};
} // namespace matchmaking
