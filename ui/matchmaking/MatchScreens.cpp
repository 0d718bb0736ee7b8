// Answers what the battle and the login ask of the screens for matches.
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

    // Who asks what a running match has brought won't come back to it. Otherwise the servers would wait for him.
    void Leave(const battle::ActiveMatchInfo& match) override
    {
        The<net::ServerCommunicator>().GetMatchRewards(match.MatchInfo->MatchId).Forget();
    }

    // --- a match that was left behind
    Task<TaskResult> FindLastSession(Ref<net::ServerCommunicator> server)
    {
        const auto reply = co_await server->GetCurrentMatch();
        _isInMatch = reply->Result == gamemsg::GetCurrentMatchResult::Success;
        co_return TaskResult::Success();
    }

    bool Exists() const override { return _isInMatch; }

    // Without a team, the game server gives back the running match. That may have ended while the player thought about
    // it: the queue's screen covers home while the server is asked.
    Task<> Resume() override
    {
        const auto* event = PvpUiUtility::TryGetActivePvpEvent();
        if (event) The<WorldService>().StoreMultiplayerInfo(event->LevelCombatId, "", false);
        auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        co_await PVPQueueDialogController::ShowAsOverlay(NavigationInstruction::From("resume_match"), "");
        circle.reset();
        co_await FindLastSession(&The<net::ServerCommunicator>());
        if (_isInMatch) co_return;
        The<MailService>().UpdateLatestMessages().Forget(); // a letter tells how it has ended
        co_await PVPQueueDialogController::HideOverlay();
        GenericDialog::Show("match_over_title", "match_over_desc");
    }

  private:
    bool _isInMatch = false;
};

// Home leads there at once, and opens nothing over it.
static const Route route{
    "resume_match", [](Instruction) { return The<IRunningMatch>().Resume(); }, {.reachedFrom = Route::Home}};

static const LoadsAtStart<&MatchScreens::FindLastSession> screens{"Multiplayer-FindLastSession"};

} // namespace matchmaking
