#pragma once
// Lets rows copy and extend each other.
//
//     "heroes_rgb_4 +": ["hero_storm_caller"]          adds to a row of another file
//     "storm_caller_attack": {"like": "shooter_attack", "projectile": "projectile_light"}
//                                                      a copy of another row, or of "pattern shooter_attack", which the
//                                                      game never sees, with changes
//
// Members in lower case fill the placeholder of their name: "{projectile}". A "+" after a member's name adds to what
// the copied row has there.
#include "tools/gamedata/Rows.h"

void AddAdditions(std::vector<FamilyRows>& families, Mistakes& mistakes);
void CopyLikes(std::vector<FamilyRows>& families, Mistakes& mistakes);
