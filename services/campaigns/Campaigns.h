#pragma once
// Lists campaigns, and says whether the player is ready for a level.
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
// Returns Story if there is no campaign with this id.
data::LevelCategory GetCategory(std::string_view campaignId);

// Returns all campaigns in display order, including hidden ones and those for tests.
std::vector<const data::CampaignDataT*> GetAllCampaignsForCategoryAndDifficulty(data::LevelCategory category,
                                                                                data::Difficulty difficulty);

// Returns the next level to play: after the last level of a story chapter, the first of the next chapter, and after the
// last chapter, the first of the next difficulty. nullptr if there is none.
const data::LevelDataT* GetLevelAfter(const data::LevelDataT& level);

// Returns whether one of the player's saved teams is stronger than the level recommends.
bool DoesMeetRecomendations(const data::LevelDataT& level);
} // namespace Campaigns
