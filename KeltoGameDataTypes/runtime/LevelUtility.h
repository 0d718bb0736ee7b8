#pragma once
// Returns facts about a level from the game data, without starting its battle.
//
//     const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData);
//     for (const auto& [enemy, buff] : LevelUtility::GetEnemySpawnData(*level, gameData, abGameData)) ...
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include <optional>
#include <string_view>

class AbGameDataProvider;
class IGameDataProvider;

namespace data
{
struct CreepBuffDataT;
struct EnemyDataT;
} // namespace data

namespace LevelUtility
{
// `id` names a level, or the battle that a level names in `GameplayData`. Returns nullopt if there is no such battle.
std::optional<GameplayLevelData> GetGameplayLevelData(std::string_view id, const AbGameDataProvider& abGameData,
                                                      bool logError = false);

struct EnemySpawnData
{
    const data::EnemyDataT* enemy;
    const data::CreepBuffDataT* buff; // null without a buff, and if the wave is one of several choices
};

// Returns each kind of enemy in the level's own script, with the buff of the first one.
std::vector<EnemySpawnData> GetEnemySpawnData(const GameplayLevelData& level, const IGameDataProvider& gameData,
                                              const AbGameDataProvider& abGameData);

enum class LevelStatusEffectHeroFilterMode
{
    None,
    HeroFamilyOnly,
    AllButHeroFamily
};

struct LevelStatusEffectHeroFilter
{
    LevelStatusEffectHeroFilterMode mode = LevelStatusEffectHeroFilterMode::None;
    std::vector<std::string> familyIds;
};

// Parses which heroes get a level's status effect: "allbutherofamily family_a family_b". An empty text means all
// heroes. Returns nullopt and logs an error for an invalid text.
std::optional<LevelStatusEffectHeroFilter> TryParseLevelStatusHeroFilterString(std::string_view text);
} // namespace LevelUtility
