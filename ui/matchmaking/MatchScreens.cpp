// Answers what the battle and the login ask of the screens for matches.
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoNetworking/game/matchmaking_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/match/ActiveMatchInfo.h"
#include "engine/device/Preferences.h"
#include "net/ServerCommunicator.h"
#include "services/GameService.h"
#include "services/above/IRunningMatch.h"
#include "services/account/PlayerMemory.h"
#include "services/campaigns/WorldService.h"
#include "services/mail/MailService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpGameOverScreen.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "ui/matchmaking/PvpVersusScreen.h"
#include "widgets/GenericDialog.h"

namespace matchmaking
{
// The match that the player has seen begin, until he has seen its end.
static constexpr const char* openMatchKey = "open_match";
static const PlayerMemory openMatch{openMatchKey};

static void RememberMatch(bool isOpen)
{
    if (isOpen)
        PlayerMemory::Preferences().Set(openMatchKey, 1);
    else
        PlayerMemory::Preferences().Delete(openMatchKey);
    PlayerMemory::Preferences().Save(); // also for a program that is killed
}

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
        RememberMatch(true);
        return PvpVersusScreenController::ShowOverlay(std::move(match));
    }
    Task<> ShowGameOver(battle::MatchResult result) override
    {
        RememberMatch(false);
        return PVPGameOverDialogController::Show(std::move(result));
    }

    void Leave(const battle::ActiveMatchInfo& match) override
    {
        RememberMatch(false);
        The<net::ServerCommunicator>().GetMatchRewards(match.MatchInfo->MatchId).Forget(); // see AskForResult
    }

    // --- a match that was left behind
    Task<TaskResult> FindLastSession(Ref<net::ServerCommunicator> server)
    {
        const auto reply = co_await server->GetCurrentMatch();
        _isInMatch = reply->Result == gamemsg::GetCurrentMatchResult::Success;
        _matchId = _isInMatch && reply->Match ? reply->Match->MatchId : Text();
        co_return TaskResult::Success();
    }

    bool Exists() const override { return _isInMatch; }
    bool HasEnded() const override { return !_isInMatch && PlayerMemory::Preferences().Has(openMatchKey); }

    Task<bool> GoesOn() override
    {
        co_await FindLastSession(&The<net::ServerCommunicator>());
        if (_isInMatch) co_return true;
        RememberMatch(false);
        The<MailService>().UpdateLatestMessages().Forget(); // a letter tells how it has ended
        co_return false;
    }

    Task<> Prepare() override { return PVPQueueDialogController::PreloadOverlay(); }

    // Without a team, the game server gives back the running match. That may have ended while the player thought about
    // it: the queue's screen covers home while the server is asked.
    Task<> Resume() override
    {
        const auto* event = PvpUiUtility::TryGetActivePvpEvent();
        if (event) The<WorldService>().StoreMultiplayerInfo(event->LevelCombatId, "", false);
        auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        co_await PVPQueueDialogController::ShowAsOverlay(NavigationInstruction::From("resume_match"), "");
        circle.reset();
        if (co_await GoesOn()) co_return;
        co_await PVPQueueDialogController::HideOverlay();
        GenericDialog::Show("match_over_title", "match_over_desc");
    }

    // As by leaving it.
    Task<> GiveUp() override
    {
        if (!co_await GoesOn()) co_return;
        _isInMatch = false;
        RememberMatch(false);
        ShowCost(co_await AskForResult(_matchId));
    }

  private:
    using Result = std::shared_ptr<gamemsg::GetMatchRewardsResponseT>;

    static void ShowCost(const Result& result)
    {
        if (!result || result->Result != gamemsg::GetMatchRewardsResult::Success) return;
        const int trophies = result->TrophiesEarned;
        GenericDialog::Show("match_over_title", trophies < 0   ? Translate("match_left_desc", -trophies)
                                                : trophies > 0 ? Translate("match_left_won_desc", trophies)
                                                               : Translate("match_left_free_desc"));
    }

    // Who asks what a running match has brought won't come back to it. Otherwise the servers would wait for him.
    static Task<Result> AskForResult(std::string matchId)
    {
        static constexpr int mostQuestions = 10;
        static constexpr double pause = 0.5;
        for (int i = 0; i < mostQuestions; i++)
        {
            const auto reply = co_await The<net::ServerCommunicator>().GetMatchRewards(matchId);
            if (reply->Result != gamemsg::GetMatchRewardsResult::MatchNotFinished) co_return reply;
            co_await Delay(pause);
        }
        co_return nullptr;
    }

    bool _isInMatch = false;
    Text _matchId;
};

// Home leads there at once, and opens nothing over it.
static const Route route{
    "resume_match", [](Instruction) { return The<IRunningMatch>().Resume(); }, {.reachedFrom = Route::Home}};

static const LoadsAtStart<&MatchScreens::FindLastSession> screens{"Multiplayer-FindLastSession"};

} // namespace matchmaking
