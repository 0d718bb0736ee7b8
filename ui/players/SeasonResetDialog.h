#pragma once
// Shows how the player's last week or season on a leaderboard ended. Closing the dialog acknowledges it on the server.
//
//     SeasonResetDialogController::Show(co_await LeaderboardUtilities::GetSeasonStatus(id, false)).Forget();
#include "engine/ui/Command.h"
#include "services/players/LeaderboardService.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ViewModel.h"

namespace players
{
class SeasonResetViewModel : public ViewModel
{
    REFLECTED(SeasonResetViewModel)
  public:
    void SetModel(const Any& model) override; // takes a SeasonStatus
    void OnCreated() override;

    // The first three are translated.
    PROPERTY(std::string, Title)
    PROPERTY(std::string, PromotionStatus)
    PROPERTY(std::string, TierTitle)
    PROPERTY(std::string, TierIcon)
    PROPERTY(bool, IsRunning) // the season goes on until SeasonEndTime
    PROPERTY(DateTime, SeasonEndTime)
    PROPERTY(std::shared_ptr<engine::Command>, CloseCommand)

  private:
    Task<> OnClose();

    SeasonStatus _status;
};

class SeasonResetDialogController : public ScreenDialogController
{
    REFLECTED(SeasonResetDialogController)
  public:
    static Task<> Show(SeasonStatus seasonStatus);

    Task<> DialogDidCancel() override;
};
} // namespace players
