#pragma once
// Plays a level many times with random teams, sensibly played, and reports how hard it is and which heroes were useful:
//
//     battle balance level_1_4 100 5 1        // 100 battles with heroes of level 5 and skill rank 1
//     battle balance level_1_4 100 5 1 hero_tide_guard hero_thorn_archer hero_moss_healer     // only these heroes
#include <string>
#include <vector>

namespace sim
{
struct BalanceOptions
{
    std::string level;
    int battles = 100, heroLevel = 1, heroSkill = 1;
    std::vector<std::string> heroes; // all heroes, if none are named
};

void Balance(const BalanceOptions& options);
} // namespace sim
