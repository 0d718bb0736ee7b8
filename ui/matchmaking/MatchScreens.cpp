// Gives the battle and the login access to the match screens.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "battle/match/ActiveMatchInfo.h"
#include "net/ServerCommunicator.h"
#include "services/GameService.h"
#include "services/above/IRunningMatch.h"
#include "services/campaigns/WorldService.h"
#include "services/mail/MailService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpGameOverScreen.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "ui/matchmaking/PvpVersusScreen.h"
#include "widgets/GenericDialog.h"

namespace matchmaking
{
class MatchScreens : public GameService, public battle::IMatchScreens, public IRunningMatch
{
  public:
    MatchScreens()
    {
        ServicesManager::Share<IMatchScreens>(this);
        ServicesManager::Share<IRunningMatch>(this);
    }

    Task<> PreloadVersus() override { return PvpVersusScreenController::PreloadOverlay(); }
    Task<> ShowVersus(std::shared_ptr<const battle::ActiveMatchInfo> match) override
    {
        return PvpVersusScreenController::ShowOverlay(std::move(match));
    }
    Task<> ShowGameOver(battle::MatchResult result) override
    {
        return PVPGameOverDialogController::Show(std::move(result));
    }

    // Gives up the running match by asking for its rewards. Otherwise the servers would wait for the player.
    void Leave(const battle::ActiveMatchInfo& match) override
    {
        The<net::ServerCommunicator>().GetMatchRewards(match.MatchInfo->MatchId).Forget();
    }

    // --- resuming a match
    Task<TaskResult> FindLastSession(Ref<net::ServerCommunicator> server)
    {
        const auto reply = co_await server->GetCurrentMatch();
        _isInMatch = reply->Result == gamemsg::GetCurrentMatchResult::Success;
        co_return TaskResult::Success();
    }

    bool Exists() const override { return _isInMatch; }

    // Joins the queue without a team, for which the game server returns the running match. That may have ended
    // meanwhile, so the queue's screen covers home until the server has answered.
    Task<> Resume() override
    {
        const auto* event = PvpUiUtility::TryGetActivePvpEvent();
        if (event) The<WorldService>().StoreMultiplayerInfo(event->LevelCombatId, "", false);
        auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        co_await PVPQueueDialogController::ShowAsOverlay(NavigationInstruction::From("resume_match"), "");
        circle.reset();
        co_await FindLastSession(&The<net::ServerCommunicator>());
        if (_isInMatch) co_return;
        The<MailService>().UpdateLatestMessages().Forget(); // a letter contains the result
        co_await PVPQueueDialogController::HideOverlay();
        GenericDialog::Show("match_over_title", "match_over_desc");
    }

  private:
    bool _isInMatch = false;
};

// Home follows this route directly to the running match, without opening its popups.
static const Route route{
    "resume_match", [](Instruction) { return The<IRunningMatch>().Resume(); }, {.reachedFrom = Route::Home}};

static const LoadsAtStart<&MatchScreens::FindLastSession> screens{"Multiplayer-FindLastSession"};

} // namespace matchmaking
