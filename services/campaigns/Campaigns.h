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
// Story for an id that no campaign has.
data::LevelCategory GetCategory(std::string_view campaignId);

// All campaigns in the order in which they are shown, also hidden ones and those for tests.
std::vector<const data::CampaignDataT*> GetAllCampaignsForCategoryAndDifficulty(data::LevelCategory category,
                                                                                data::Difficulty difficulty);

// The level that the player plays after this one: after a chapter's last level, the first of the next chapter, and
// behind the last chapter that of the next difficulty. Nothing after the very last.
const data::LevelDataT* GetLevelAfter(const data::LevelDataT& level);

// Whether one of the player's saved teams is stronger than the level recommends.
bool DoesMeetRecomendations(const data::LevelDataT& level);
} // namespace Campaigns
