#pragma once
// Facts about a level from game data, before anybody fights in it.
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
// The id is that of a level, or of the battle that a level names in `GameplayData`. Nothing when there is no such
// battle.
std::optional<GameplayLevelData> GetGameplayLevelData(std::string_view id, const AbGameDataProvider& abGameData,
                                                      bool logError = false);

struct EnemySpawnData
{
    const data::EnemyDataT* enemy;
    const data::CreepBuffDataT* buff; // or nothing
};

// Each enemy that may come, once, with the buff that the first of its kind has.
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

// The heroes that get a level's status effect: "allbutherofamily family_a family_b". Nothing, and an error in the log,
// for another text; with an empty text all heroes get it.
std::optional<LevelStatusEffectHeroFilter> TryParseLevelStatusHeroFilterString(std::string_view text);
} // namespace LevelUtility
