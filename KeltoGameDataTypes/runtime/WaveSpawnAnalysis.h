#pragma once
// Finds out which enemies a level's wave scripts spawn, to load, count and announce them.
//
//     for (const std::string& id : WaveSpawnAnalysis::GetEnemiesToLoad(gameData, abGameData, levelId, heroIds)) ...
#include <map>
#include <string>
#include <string_view>
#include <vector>

class AbGameDataProvider;
class GameplayLevelData;
class IGameDataProvider;

namespace data
{
struct EnemyWaveDataT;
struct HeroDataT;
struct PvpDeploySentEnemyWaveDataT;
} // namespace data

namespace WaveSpawnAnalysis
{
struct CombatControllerEnemies
{
    std::vector<std::string> enemyIds; // each id once; in a match, also those that the players may send each other
    int totalCount = 0;                // enemies that the script itself spawns, if no step is repeated
    std::map<std::string, std::vector<const data::EnemyWaveDataT*>, std::less<>> wavesByStepId; // of SpawnWave steps
};

CombatControllerEnemies GetEnemiesUsedInCombatController(const IGameDataProvider& gameData,
                                                         const AbGameDataProvider& abGameData, std::string_view levelId,
                                                         std::string_view levelCombatId,
                                                         const std::vector<std::string>& heroIds);

// Counts the enemies of the level's own script, without sudden death.
int CountEnemiesUsedInFirstCombatController(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                            std::string_view levelId);

// Returns the ids of all enemies that may come, including those of sudden death.
std::vector<std::string> GetEnemiesToLoad(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                          std::string_view levelId, const std::vector<std::string>& heroIds);

// Returns the status effects of the enemies' buffs. Ids may repeat.
std::vector<std::string> GetStatusEffectIdsToLoad(const IGameDataProvider& gameData,
                                                  const AbGameDataProvider& abGameData, const GameplayLevelData& level);

// Returns whether the script never ends, because one of its steps restarts itself.
bool CombatControllerHasRestartWave(const AbGameDataProvider& abGameData, std::string_view levelCombatId);

// Returns the wave that the opponent gets when this hero is deployed; null if there is none.
const data::PvpDeploySentEnemyWaveDataT* CalculateHeroDeploySentEnemy(const IGameDataProvider& gameData,
                                                                      const data::HeroDataT& hero);
} // namespace WaveSpawnAnalysis
