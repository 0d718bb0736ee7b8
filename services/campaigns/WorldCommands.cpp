// Developer commands for the player's progress in the world.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/IsSomebodyPlaying.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"

using namespace gamemsg;

static Task<DebugResult> UnlockAllLevels()
{
    NeedPlayer();
    std::vector<std::shared_ptr<DebugCampaignProgressRecordT>> records;
    for (const std::string_view id : AllRows<SO_CampaignData>()->GetKeys())
        if (const auto levels = Level::GetLevelIds(id); !levels.empty())
            records.push_back(std::make_shared<DebugCampaignProgressRecordT>(
                DebugCampaignProgressRecordT{.CampaignId = id, .Progress = static_cast<int>(levels.size())}));
    co_return DebugResult::Of(co_await The<net::ServerCommunicator>().DebugSetMultipleCampaignsProgress(records));
}

static Task<DebugResult> SetCampaignProgress(std::string campaign, int progress)
{
    NeedPlayer();
    if (Level::GetLevelIds(campaign).empty())
        co_return DebugResult{false, Format("Invalid campaign ID '{0}'", campaign)};
    co_return DebugResult::Of(co_await The<net::ServerCommunicator>().DebugSetCampaignProgress(campaign, progress));
}

static Task<DebugResult> IgnoreSchedules()
{
    The<WorldService>().SetIgnoresSchedules(true);
    return DoneTask(DebugResult());
}

static const DebugCommand commands[] = {
    {"Unlock all Levels", "Unlocks all current Gameplay Levels", &UnlockAllLevels},
    {"Set Campaign Progress", "Sets a Campaign to specified progress\nFormat: chapter_1_normal 3",
     &SetCampaignProgress},
    {"Ignore Dungeon Schedule", "Ignore dungeon scheduling for this session", &IgnoreSchedules}};
