#pragma once
// Which enemies a level's wave scripts bring, to be loaded, counted and announced.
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
    std::vector<std::string> enemyIds; // each once; in a match also those that the players may send each other
    int totalCount = 0;                // enemies that the script itself spawns, when no step is repeated
    std::map<std::string, std::vector<const data::EnemyWaveDataT*>, std::less<>> wavesByStepId; // of SpawnWave steps
};

CombatControllerEnemies GetEnemiesUsedInCombatController(const IGameDataProvider& gameData,
                                                         const AbGameDataProvider& abGameData, std::string_view levelId,
                                                         std::string_view levelCombatId,
                                                         const std::vector<std::string>& heroIds);

// Counts the enemies of the level's own script, without sudden death.
int CountEnemiesUsedInFirstCombatController(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                            std::string_view levelId);

// The ids of all enemies that may come, in sudden death too.
std::vector<std::string> GetEnemiesToLoad(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                          std::string_view levelId, const std::vector<std::string>& heroIds);

// The effects of the enemies' buffs. An id may be there several times.
std::vector<std::string> GetStatusEffectIdsToLoad(const IGameDataProvider& gameData,
                                                  const AbGameDataProvider& abGameData, const GameplayLevelData& level);

// Whether the script goes on for ever.
bool CombatControllerHasRestartWave(const AbGameDataProvider& abGameData, std::string_view levelCombatId);

// The wave that the opponent gets when this hero is deployed, or nothing.
const data::PvpDeploySentEnemyWaveDataT* CalculateHeroDeploySentEnemy(const IGameDataProvider& gameData,
                                                                      const data::HeroDataT& hero);
} // namespace WaveSpawnAnalysis
