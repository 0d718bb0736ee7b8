// The functions of Level that need the player's progress. The others only need game data, so WorldService can use them.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "services/GameDefs.h"
#include "services/above/ITutorials.h"
#include "services/account/FeatureUnlocks.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include <algorithm>

bool Level::IsDungeonLocked()
{
    const auto& defs = SO_GameDefs::Current();
    return The<WorldService>().GetCampaignProgress(defs.DungeonUnlockReqCampaignId) <
           defs.DungeonUnlockReqLevelCompleted;
}

bool Level::IsEquipmentDungeonUnlocked()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::EquipmentDungeons);
}

bool Level::IsChallengeModeUnlocked()
{
    return FeatureUnlocks::IsFeatureUnlocked(data::SystemId::ChallengeMode);
}

bool Level::IsChallengeModeActive()
{
    const auto& world = The<WorldService>();
    const auto* campaigns = AllRows<SO_CampaignData>();
    return campaigns && std::ranges::any_of(campaigns->GetKeys(), [&](std::string_view id) {
               return IsChallengeModeCampaign(*campaigns->GetItem(id)) && world.IsCampaignAvailable(id);
           });
}

Level::Place Level::GetHighestUnlockedCampaignLevel()
{
    const auto& world = The<WorldService>();
    const auto* campaigns = AllRows<SO_CampaignLevelsData>();
    if (!campaigns) return {};
    Place highest;
    for (const std::string_view campaign : campaigns->GetKeys())
    {
        const auto* row = GetCampaignData(campaign);
        if (!row || row->Category != data::LevelCategory::Story) continue;
        if (world.IsCampaignUnlocked(campaign) || highest.campaignId.empty())
            highest = {std::string(campaign), world.GetCampaignProgress(campaign), ""};
    }
    const auto levels = GetLevelIds(highest.campaignId);
    if (levels.empty()) return {};
    highest.index = std::clamp(highest.index, 0, static_cast<int>(levels.size()) - 1);
    highest.levelId = levels[highest.index];
    return highest;
}

bool LevelRestrictions::ShouldIgnoreLevelRestrictions(const data::LevelDataT& level)
{
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    return The<WorldService>().IsLevelCompleted(level.Id.Str()) || !tutorials ||
           !tutorials->HasTutorial(level.Id, "ui-screen-team_select");
}
