#pragma once
// What campaigns are there, and whether the player is ready for a level.
//
//     for (const data::CampaignDataT* chapter :
//          Campaigns::GetAllCampaignsForCategoryAndDifficulty(data::LevelCategory::Story, data::Difficulty::Hard)) …
#include "KeltoGameDataTypes/Enums.h"
#include <string_view>
#include <vector>

namespace data
{
struct CampaignDataT;
struct LevelDataT;
} // namespace data

namespace Campaigns
{
// For an id that no campaign has: Story.
data::LevelCategory GetCategory(std::string_view campaignId);

// In the order in which they are shown, hidden ones and those for tests too.
std::vector<const data::CampaignDataT*> GetAllCampaignsForCategoryAndDifficulty(data::LevelCategory category,
                                                                                data::Difficulty difficulty);

// What he plays after it: of a chapter's last level, the first of the next chapter, and behind the last chapter that of
// the next difficulty. Nothing where he has seen all.
const data::LevelDataT* GetLevelAfter(const data::LevelDataT& level);

// One of the player's saved teams is stronger than the level recommends.
bool DoesMeetRecomendations(const data::LevelDataT& level);
} // namespace Campaigns
