#pragma once
// Plays a level many times with random teams that are used sensibly, and tells how hard it is and who was of use:
//
//     battle balance level_1_4 100 5 1        // 100 battles with heroes of level 5 and skill rank 1
#include <string>

namespace sim
{
void Balance(const std::string& levelId, int battles, int heroLevel, int heroSkill);
}
