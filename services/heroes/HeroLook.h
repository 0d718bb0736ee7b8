#pragma once
// A hero's progress is visible: from the fifth evolution on it wears a cape and gold, or from the sixth if it began
// with five stars. The addresses of its template, portrait and card frame then end with "_proud", if it has this look.
//
//     stage->ShowHero(InEvolvedLook(row->AssetName, *row, hero->Evolution), group);
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include <string>

namespace heroes
{
std::string InEvolvedLook(std::string address, const data::HeroDataT& row, int evolution);
std::string InOwnLook(std::string address, const data::HeroDataT& row); // like the best one that the player owns
} // namespace heroes
