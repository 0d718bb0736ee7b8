// Commands that need several parts of the game at once.
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ServerCommunicator.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/ConfirmationDialog.h"

static net::ServerCommunicator* Server()
{
    return ServicesManager::Get<net::ServerCommunicator>();
}

namespace debug
{
static Task<> ShowSpinner()
{
    const auto circle = ServicesManager::Get<ScreenDirector>()->ShowLoadingCircle(true);
    co_await Delay(5);
}

static Task<std::optional<DebugResult>> RollOver()
{
    const auto answer = co_await ConfirmationDialog::Ask(
        {.titleText = "Leaderboard Rollover",
         .bodyText = "WARNING: This action will impact the entire environment, not just you! Are you sure you want to "
                     "do this?",
         .localize = false});
    if (answer != ConfirmationDialog::RequestState::Confirm) co_return std::nullopt;
    co_return DebugResult::Of(co_await Server()->DebugTriggerLeaderboardRollover());
}

static const DebugCommand commands[] = {
    {"Show loading spinner", "Covers the screen for five seconds, as a slow answer does", &ShowSpinner},
    {"[WARNING] Manual Leaderboard Rollover",
     "WARNING: This action will impact the entire environment, not just you!<br>Trigger Platform to schedule a "
     "Leaderboard rollover for all leaderboards. Might take ~30 seconds to occur.",
     &RollOver}};
} // namespace debug
