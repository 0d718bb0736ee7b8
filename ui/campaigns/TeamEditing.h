#pragma once
// What the player does with his teams, in the arena as elsewhere. Each change is saved behind the loading circle;
// afterwards HeroService has the team as it is, also where the server refused.
//
//     return PickHeroes({.team = team, .targetHero = tapped, .level = level},
//                       Delegate<void()>::To<&TeamSelectScreen::Refresh>(this));
#include "ui/campaigns/HeroSelectMultScreen.h"

namespace campaigns
{
// Lets the player pick a hero for the target's place, or for a free one, or a whole team. Ends when the picker is there.
Task<> PickHeroes(HeroSelectMultScreen::InitData picker, Delegate<void()> saved);

// Asks for another name. Ends when it is saved, or the player gives none.
Task<> RenameTeam(std::string teamId, std::string titleText, std::string bodyText);

Task<> SaveTeam(TeamInstance team); // also one that doesn't exist yet, and has no id

std::vector<HeroUniqueId> IdsOf(const HeroRecords& heroes);

// What is told to the player who chooses a team for a level: about the level, and the elements of its enemies.
std::string LevelHint(const data::LevelDataT& level);
} // namespace campaigns
