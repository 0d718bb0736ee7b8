#pragma once
// The ways to campaigns, their levels, and into a battle. Each ends when the screen is there.
#include "ZorvikCore/Flow.h"
#include <string>

struct NavigationInstruction; // widgets/Navigation.h

class ICampaignScreens
{
  public:
    using Instruction = std::shared_ptr<NavigationInstruction>; // nothing, where the player just goes there

    virtual ~ICampaignScreens() = default;

    virtual Task<> ShowChapters(std::string campaignId, Instruction instruction = nullptr) = 0;
    virtual Task<> ShowLevels(std::string campaignId,
                              Instruction instruction = nullptr) = 0; // also if that map is open
    virtual Task<> ShowTeamSelect(std::string levelId, bool isAuto = false) = 0;

    // Selects the level on the map or in the tower, whichever is open. `opens`: also opens the level's panel.
    virtual void SelectLevel(const std::string& levelId, bool opens) = 0;
};
