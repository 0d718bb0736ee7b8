#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/matches_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "ZorvikCore/Reflect.h"

namespace WaveSpawnAnalysis
{
using data::LevelCombatControllerAction;

static void AddOnce(std::vector<std::string>& ids, const std::string& id)
{
    if (!id.empty() && std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
}

// Adds the enemies that a player is sent when the opponent kills one of these.
static void AddKillSentEnemies(const IGameDataProvider& gameData, std::vector<std::string>& enemyIds)
{
    for (std::size_t i = 0, count = enemyIds.size(); i < count; i++)
        if (const auto* sent = gameData.GetItem<SO_PvpKillSentEnemyData>(enemyIds[i]))
            for (const Text& id : sent->Spawns) AddOnce(enemyIds, id);
}

static void AddDeploySentEnemies(const IGameDataProvider& gameData, const std::vector<std::string>& heroIds,
                                 std::vector<std::string>& enemyIds)
{
    for (const auto& heroId : heroIds)
    {
        const auto* hero = gameData.GetItem<SO_HeroData>(heroId);
        const auto* sent = hero ? CalculateHeroDeploySentEnemy(gameData, *hero) : nullptr;
        const auto* wave = sent ? gameData.GetItem<SO_EnemyWaveData>(sent->PvpWave) : nullptr;
        if (!wave) continue;
        for (const auto& row : *wave) AddOnce(enemyIds, row.UnitSpawned);
    }
}

CombatControllerEnemies GetEnemiesUsedInCombatController(const IGameDataProvider& gameData,
                                                         const AbGameDataProvider& abGameData, std::string_view levelId,
                                                         std::string_view levelCombatId,
                                                         const std::vector<std::string>& heroIds)
{
    CombatControllerEnemies found;
    for (const auto* step : abGameData.GetItemList<SO_LevelCombatControllerData>(levelCombatId))
    {
        if (step->Action == LevelCombatControllerAction::SpawnWave)
        {
            auto& wave = found.wavesByStepId[step->StepId];
            wave = abGameData.GetItemList<SO_EnemyWaveData>(step->WaveData);
            for (const auto* row : wave)
            {
                AddOnce(found.enemyIds, row->UnitSpawned);
                found.totalCount += !row->UnitSpawned.Str().empty();
            }
        }
        for (const Text& more : step->SendMoreWaveDatas)
            for (const auto* row : abGameData.GetItemList<SO_EnemyWaveData>(more))
                AddOnce(found.enemyIds, row->UnitSpawned);
    }

    const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData);
    if (level && level->IsPvp())
    {
        AddKillSentEnemies(gameData, found.enemyIds);
        AddDeploySentEnemies(gameData, heroIds, found.enemyIds);
    }
    return found;
}

int CountEnemiesUsedInFirstCombatController(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                            std::string_view levelId)
{
    const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData);
    if (!level) return 0;
    return GetEnemiesUsedInCombatController(gameData, abGameData, levelId, level->LevelCombatId(), {}).totalCount;
}

// Returns the level's own script, and that of sudden death if there is one.
static std::vector<std::string> ScriptsOf(const GameplayLevelData& level)
{
    if (level.SuddenDeathLevelCombatId().empty()) return {level.LevelCombatId()};
    return {level.LevelCombatId(), level.SuddenDeathLevelCombatId()};
}

std::vector<std::string> GetEnemiesToLoad(const IGameDataProvider& gameData, const AbGameDataProvider& abGameData,
                                          std::string_view levelId, const std::vector<std::string>& heroIds)
{
    std::vector<std::string> enemyIds;
    if (const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData))
        for (const auto& script : ScriptsOf(*level))
            for (const auto& id :
                 GetEnemiesUsedInCombatController(gameData, abGameData, levelId, script, heroIds).enemyIds)
                AddOnce(enemyIds, id);
    return enemyIds;
}

std::vector<std::string> GetStatusEffectIdsToLoad(const IGameDataProvider& gameData,
                                                  const AbGameDataProvider& abGameData, const GameplayLevelData& level)
{
    std::vector<std::string> ids;
    for (const auto& script : ScriptsOf(level))
        for (const auto* step : abGameData.GetItemList<SO_LevelCombatControllerData>(script))
            for (const auto* row : abGameData.GetItemList<SO_EnemyWaveData>(step->WaveData))
                for (const Text& buffId : {row->CreepBuffId1, row->CreepBuffId2})
                {
                    const auto* buff = gameData.GetItem<SO_CreepBuffData>(buffId);
                    if (buff && !buff->StatusEffectId.Str().empty()) ids.push_back(buff->StatusEffectId);
                }
    return ids;
}

bool CombatControllerHasRestartWave(const AbGameDataProvider& abGameData, std::string_view levelCombatId)
{
    for (const auto* step : abGameData.GetItemList<SO_LevelCombatControllerData>(levelCombatId))
        if (step->Action != LevelCombatControllerAction::Wait)
            for (const auto* row : abGameData.GetItemList<SO_EnemyWaveData>(step->WaveData))
                if (row->RestartWave) return true;
    return false;
}

const data::PvpDeploySentEnemyWaveDataT* CalculateHeroDeploySentEnemy(const IGameDataProvider& gameData,
                                                                      const data::HeroDataT& hero)
{
    return gameData.GetItem<SO_PvpDeploySentEnemyWaveData>(ToText(hero.Role) + "_" + std::to_string(hero.NatStar) +
                                                           "_" + ToText(hero.Element));
}
} // namespace WaveSpawnAnalysis
