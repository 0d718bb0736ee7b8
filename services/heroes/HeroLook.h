#pragma once
// How far a hero has come is seen: from his fifth evolution on he wears a cape and gold, or from his sixth where he began
// with five stars. What shows him then ends with "_proud": his template, his portrait and the frame of his card.
//
//     stage->ShowHero(InEvolvedLook(row->AssetName, *row, hero->Evolution), group);
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include <string>

namespace heroes
{
std::string InEvolvedLook(std::string address, const data::HeroDataT& row, int evolution);
std::string InOwnLook(std::string address, const data::HeroDataT& row); // as the best one that the player has
} // namespace heroes
