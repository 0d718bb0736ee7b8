#pragma once
// Opens the screens of chapters, of levels, and of the team for a battle. Each task ends when the screen is open.
#include "ZorvikCore/Flow.h"
#include <string>

struct NavigationInstruction; // widgets/Navigation.h

class ICampaignScreens
{
  public:
    using Instruction = std::shared_ptr<NavigationInstruction>; // null if there is nothing to follow

    virtual ~ICampaignScreens() = default;

    virtual Task<> ShowChapters(std::string campaignId, Instruction instruction = nullptr) = 0;
    virtual Task<> ShowLevels(std::string campaignId,
                              Instruction instruction = nullptr) = 0; // also works within a map that is already open
    virtual Task<> ShowTeamSelect(std::string levelId, bool isAuto = false) = 0;

    // Selects the level on the map or in the tower, whichever is open. `opens`: also opens the level's panel.
    virtual void SelectLevel(const std::string& levelId, bool opens) = 0;
};
