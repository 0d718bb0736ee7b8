#include "KeltoRules/LevelCombatUtility.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/Numbers.h"
#include <cmath>

namespace sim
{
CycleTime LevelCombatUtility::ComputeCycleTime(float elapsedTime, const IGameDataProvider& gameData)
{
    CycleTime time;
    time.cycleMax = Constants(gameData).GetPvpWaveCycleSeconds();
    time.cycle = ToInteger(elapsedTime / time.cycleMax);
    time.cycleTime = std::fmod(elapsedTime, time.cycleMax);
    time.timeToNextCycle = time.cycleMax - time.cycleTime;
    time.cycleCompletionPercentage = time.cycleTime / time.cycleMax;
    time.spawnTime = time.timeToNextCycle + time.cycleTime / 2;
    return time;
}
} // namespace sim
