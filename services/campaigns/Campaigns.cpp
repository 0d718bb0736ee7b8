#include "services/campaigns/Campaigns.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Sort.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"

namespace Campaigns
{
data::LevelCategory GetCategory(std::string_view campaignId)
{
    const auto* campaign = Row<SO_CampaignData>(campaignId);
    return campaign ? campaign->Category : data::LevelCategory::Story;
}

std::vector<const data::CampaignDataT*> GetAllCampaignsForCategoryAndDifficulty(data::LevelCategory category,
                                                                                data::Difficulty difficulty)
{
    std::vector<const data::CampaignDataT*> found;
    const auto* campaigns = AllRows<SO_CampaignData>();
    if (!campaigns) return found;
    for (const std::string_view id : campaigns->GetKeys())
        if (const auto* campaign = campaigns->GetItem(id);
            campaign->Category == category && campaign->Difficulty == difficulty)
            found.push_back(campaign);
    StableSort(found, [](const auto* a, const auto* b) { return a->DisplayOrder < b->DisplayOrder; });
    return found;
}

const data::LevelDataT* GetLevelAfter(const data::LevelDataT& level)
{
    const auto behind = [](const auto& rows, const auto* row) {
        const auto place = std::ranges::find(rows, row);
        return place == rows.end() || place + 1 == rows.end() ? nullptr : place[1];
    };
    if (const auto* next = behind(Level::GetVisibleLevels(level.CampaignId.Str()), &level)) return next;
    const data::CampaignDataT* campaign = Level::GetCampaignData(level.CampaignId.Str());
    if (!campaign || !Level::IsStoryLevel(level) || Level::IsLevelHidden(level)) return nullptr;
    const auto* chapter =
        behind(GetAllCampaignsForCategoryAndDifficulty(campaign->Category, campaign->Difficulty), campaign);
    if (!chapter)
    {
        const auto harder = static_cast<data::Difficulty>(static_cast<int>(campaign->Difficulty) + 1);
        const auto chapters = GetAllCampaignsForCategoryAndDifficulty(campaign->Category, harder);
        if (!chapters.empty()) chapter = chapters.front();
    }
    const auto levels = Level::GetVisibleLevels(chapter ? chapter->Id.Str() : "");
    return levels.empty() ? nullptr : levels.front();
}

bool DoesMeetRecomendations(const data::LevelDataT& level)
{
    const auto& heroes = The<HeroService>();
    for (const std::string& id : heroes.GetAllNonAutoTeamIds())
        if (const TeamRecord team = heroes.GetTeam(id);
            team && level.PowerScore < static_cast<float>(Hero::GetTeamScore(*team)))
            return true;
    return false;
}
} // namespace Campaigns
