// Debug commands for matches.
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "net/ServerCommunicator.h"
#include "services/IsSomebodyPlaying.h"
#include "services/above/IBattle.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "shell/OverlayManager.h"
#include "toolkit/StartupManager.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpQueueScreen.h"
#include "widgets/NavigationController.h"

namespace matchmaking
{
static Task<> LeaveAfter(int seconds)
{
    const auto overlay = co_await The<OverlayManager>().CacheOverlay("ui-screen-pvp_queue"); // the running queue
    const Ref<PvPQueueViewModel> queue = overlay ? overlay->Get<PvPQueueViewModel>() : nullptr;
    co_await Delay(seconds);
    if (queue && queue->InQueue()) queue->LeaveQueue();
}

// Opens the queue with the team that the player used last.
static Task<DebugResult> StartMatch(std::optional<int> timeout)
{
    NeedPlayer();
    const auto* event = PvpUiUtility::TryGetActivePvpEvent();
    const auto* level = event ? Level::GetLevelData(event->LevelCombatId) : nullptr;
    auto& world = The<WorldService>();
    if (!level) co_return DebugResult{false, "The arena is closed"};
    auto team = world.GetLastManualPlayTeam(event->LevelCombatId, level->CampaignId);
    if (!team) team = The<HeroService>().GetDefaultTeam();
    if (!team) co_return DebugResult{false, "There is no team"};
    world.StoreMultiplayerInfo(event->LevelCombatId, team->Id, false);
    co_await PVPQueueDialogController::ShowAsOverlay(nullptr, "");
    LeaveAfter(timeout.value_or(60)).Forget();
    co_return DebugResult();
}

static Task<DebugResult> Readify()
{
    NeedPlayer();
    for (const std::string_view id : AllRows<SO_CampaignData>()->GetKeys())
    {
        const auto* campaign = Level::GetCampaignData(id);
        const bool isStory = campaign->Category == data::LevelCategory::Story &&
                             Level::TryGetCampaignDifficulty(id) == data::Difficulty::Normal;
        if (!isStory && campaign->Category != data::LevelCategory::Pvp) continue;
        const auto reply = co_await The<net::ServerCommunicator>().DebugSetCampaignProgress(
            id, static_cast<int>(Level::GetLevelIds(id).size()));
        if (!reply->Success) co_return DebugResult::Of(reply);
    }
    for (const std::string& tutorial : Constants().GetPvpIntroTutorials())
    {
        co_await The<net::ServerCommunicator>().StartTutorialRecord(tutorial);
        co_await The<net::ServerCommunicator>().EndTutorialRecord(tutorial);
    }
    for (const StartStep* step : StartStep::All())
        if (step->name == "TutorialService-records") co_await step->run(); // fetches the records again
    const auto* battle = ServicesManager::Get<IBattle>();
    const bool hasBegun = battle && battle->IsRunning(); // on a slow connection, a battle may have started by now
    if (!hasBegun) NavigationController::DirectNavigationCheck("ui-screen-pvp_home").Forget();
    co_return DebugResult();
}

static const DebugCommand commands[] = {
    {"PvP - Start Match",
     "Starts a pvp match. Input is the timeout in seconds before the match making expires, default is 60.",
     &StartMatch},
    {"PvP Readify",
     "Readies your account for PvP by setting campaign progress to 2-5 and turning off tutorials related to PvP",
     &Readify}};
} // namespace matchmaking
