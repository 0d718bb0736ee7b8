#pragma once
// A team as cards.
#include "ui/heroes/HeroCards.h"

struct TeamInstance; // services/heroes/HeroService.h

namespace campaigns
{
struct TeamModel
{
    std::string Id, Name;
    int Slot = 0;
    std::vector<heroes::HeroCardRecord> Heroes; // in the order of the team; nothing in empty places
    int HeroCount = 0;                          // of real ones

    // With so many places, at least.
    static std::shared_ptr<TeamModel> From(const TeamInstance& team, int places);
};
} // namespace campaigns
