// Developer commands for leaderboards and the player's rating.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/above/IDialogs.h"

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

static Task<DebugResult> GiveTrophies(std::string leaderboard, int quantity)
{
    if (!Row<SO_LeaderboardsData>(leaderboard))
        co_return DebugResult{false, Format("Invalid leaderboard '{0}'", leaderboard)};
    co_return DebugResult::Of(co_await Server().DebugGiveTrophies(leaderboard, quantity));
}

static Task<> AskAndEndSeason()
{
    auto* dialogs = ServicesManager::Get<IDialogs>();
    if (!dialogs ||
        !co_await dialogs->Ask("Leaderboard Rollover", "WARNING: This action will impact the entire environment, not "
                                                       "just you! Are you sure you want to do this?"))
        co_return;
    const auto result = DebugResult::Of(co_await Server().DebugTriggerLeaderboardRollover());
    co_await dialogs->ShowMessage(result.success ? "Success" : "Failed", result.text);
}

// Doesn't wait for the answer: a script gives it with its next command.
static Task<> EndSeason()
{
    AskAndEndSeason().Forget();
    return DoneTask();
}

static Task<DebugResult> SetRating(std::optional<int> rating)
{
    const int value = rating.value_or(1500);
    const auto reply = co_await Server().DebugSetMMR(value);
    co_return reply->Success ? DebugResult{true, Format("MMR was set to {0}", value)} : DebugResult::Of(reply);
}

static Task<DebugResult> GetRating()
{
    const auto reply = co_await Server().DebugGetMMR();
    co_return DebugResult{true, Format("MMR is {0}", reply->Mmr)};
}

static const DebugCommand commands[] = {
    {"Give Leaderboard Trophies", "Gives Leaderboard Trophies. Format is 'leaderboard_id quantity'", &GiveTrophies},
    {"[WARNING] Manual Leaderboard Rollover",
     "WARNING: This action will impact the entire environment, not just you!<br>Trigger Platform to schedule a "
     "Leaderboard rollover for all leaderboards. Might take ~30 seconds to occur.",
     &EndSeason},
    {"Set MMR", "the new mmr value (int32)", &SetRating},
    {"Get MMR", "Get current mmr", &GetRating}};
