#pragma once
// The wave cycle of matches. What players send each other comes in the next cycle: in its first half, as it was sent.
//
//     const CycleTime time = LevelCombatUtility::ComputeCycleTime(secondsSinceCombatStart, gameData);
//     clock.SetValue(time.cycleCompletionPercentage);
#include "KeltoGameDataTypes/runtime/GameDataService.h"

namespace sim
{
struct CycleTime
{
    int cycle = 0;       // the first is 0
    float cycleTime = 0; // since it began, in seconds as all times here
    float cycleMax = 0;  // how long it takes
    float timeToNextCycle = 0;
    float cycleCompletionPercentage = 0; // 0 to 1
    float spawnTime = 0;                 // until what is sent now comes
};

struct LevelCombatUtility
{
    static CycleTime ComputeCycleTime(float elapsedTime, const IGameDataProvider& gameData);
};
} // namespace sim
