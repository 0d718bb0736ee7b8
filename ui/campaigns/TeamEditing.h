#pragma once
// Functions that change the player's teams, in the arena and elsewhere. The loading circle blocks touches while a
// change is saved; afterwards, HeroService has the team as the server stores it, even if the server refused the change.
//
//     return PickHeroes({.team = team, .targetHero = tapped, .level = level},
//                       Delegate<void()>::To<&TeamSelectScreen::Refresh>(this));
#include "ui/campaigns/HeroSelectMultScreen.h"

namespace campaigns
{
// Lets the player pick a hero for the target's place or a free one, or a whole team. Ends when the picker has opened.
Task<> PickHeroes(HeroSelectMultScreen::InitData picker, Delegate<void()> saved);

// Asks the player for a new name of the team. Ends when it is saved, or the player cancels.
Task<> RenameTeam(std::string teamId, std::string titleText, std::string bodyText);

Task<> SaveTeam(TeamInstance team); // also a new one, which has no id yet

std::vector<HeroUniqueId> IdsOf(const HeroRecords& heroes);

// Returns the hint for choosing a team: the level's description, and the elements of its enemies.
std::string LevelHint(const data::LevelDataT& level);
} // namespace campaigns
