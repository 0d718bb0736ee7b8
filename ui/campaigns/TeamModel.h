#pragma once
// A team as cards.
#include "ui/heroes/HeroCards.h"

struct TeamInstance; // services/heroes/HeroService.h

namespace campaigns
{
// Asks for a team's name, as long as a tab has room. Nothing where the player gives none.
Task<std::string> AskTeamName(std::string titleText, std::string bodyText, std::string before);

struct TeamModel
{
    std::string Id, Name;
    int Slot = 0;
    std::vector<heroes::HeroCardRecord> Heroes; // in the order of the team; nothing in empty places
    int HeroCount = 0;                          // of real ones

    // A team with so many places, at least.
    static std::shared_ptr<TeamModel> From(const TeamInstance& team, int places);
};
} // namespace campaigns
