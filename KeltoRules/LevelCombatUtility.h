#pragma once
// The wave cycle of matches. Enemies that players send each other come in the first half of the next cycle, in the
// order in which they were sent.
//
//     const CycleTime time = LevelCombatUtility::ComputeCycleTime(secondsSinceCombatStart, gameData);
//     clock.SetValue(time.cycleCompletionPercentage);
#include "KeltoGameDataTypes/runtime/GameDataService.h"

namespace sim
{
struct CycleTime
{
    int cycle = 0;       // the first is 0
    float cycleTime = 0; // seconds since the cycle began; all times here are in seconds
    float cycleMax = 0;  // the length of the cycle
    float timeToNextCycle = 0;
    float cycleCompletionPercentage = 0; // 0 to 1
    float spawnTime = 0;                 // seconds until enemies that are sent now arrive
};

struct LevelCombatUtility
{
    static CycleTime ComputeCycleTime(float elapsedTime, const IGameDataProvider& gameData);
};
} // namespace sim
