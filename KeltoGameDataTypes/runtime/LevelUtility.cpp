#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include <set>

namespace LevelUtility
{
using data::LevelCombatControllerAction;

std::optional<GameplayLevelData> GetGameplayLevelData(std::string_view id, const AbGameDataProvider& abGameData,
                                                      bool logError)
{
    const auto* level = abGameData.GetItem<SO_LevelData>(id, false);
    const std::string_view battle = level ? std::string_view(level->GameplayData) : id;
    if (const auto* solo = abGameData.GetItem<SO_RawGameplayLevelData>(battle, false)) return GameplayLevelData(*solo);
    if (const auto* match = abGameData.GetItem<SO_RawGameplayLevelDataPvp>(battle, false))
        return GameplayLevelData(*match);
    if (logError)
        Logger::Error("Gameplay Level Data was neither PvM nor PvP", Owner::Default, {{"lvlId", std::string(id)}});
    return {};
}

static std::vector<std::string_view> WavesOf(const data::LevelCombatControllerDataT& step,
                                             const IGameDataProvider& gameData)
{
    std::vector<std::string_view> waves;
    if (step.Action == LevelCombatControllerAction::SpawnRandom)
    {
        if (const auto* choices = gameData.GetItem<SO_RandomWaveData>(step.WaveData))
            for (const auto& choice : *choices) waves.push_back(choice.EnemyWaveDataId);
    }
    else if (step.Action == LevelCombatControllerAction::SpawnOption)
    {
        if (const auto* choices = gameData.GetItem<SO_EnemyWaveOption>(step.WaveData))
            for (const auto& choice : *choices) waves.push_back(choice.EnemyWaveId);
    }
    else
        waves.push_back(step.WaveData);
    return waves;
}

std::vector<EnemySpawnData> GetEnemySpawnData(const GameplayLevelData& level, const IGameDataProvider& gameData,
                                              const AbGameDataProvider& abGameData)
{
    std::vector<EnemySpawnData> enemies;
    std::set<std::string> known;
    for (const auto* step : abGameData.GetItemList<SO_LevelCombatControllerData>(level.LevelCombatId()))
    {
        const bool isChoice = step->Action == LevelCombatControllerAction::SpawnRandom ||
                              step->Action == LevelCombatControllerAction::SpawnOption;
        for (const auto wave : WavesOf(*step, gameData))
            for (const auto* row : abGameData.GetItemList<SO_EnemyWaveData>(wave))
            {
                const auto* enemy = gameData.GetItem<SO_EnemyData>(row->UnitSpawned);
                if (!enemy || !known.insert(ToLower(row->UnitSpawned)).second) continue;
                enemies.push_back({enemy, isChoice ? nullptr : gameData.GetItem<SO_CreepBuffData>(row->CreepBuffId1)});
            }
    }
    return enemies;
}

std::optional<LevelStatusEffectHeroFilter> TryParseLevelStatusHeroFilterString(std::string_view text)
{
    using Mode = LevelStatusEffectHeroFilterMode;
    static const std::map<std::string, Mode> modes{{"", Mode::None},
                                                   {"none", Mode::None},
                                                   {"herofamilyonly", Mode::HeroFamilyOnly},
                                                   {"allbutherofamily", Mode::AllButHeroFamily}};
    if (text.empty()) return LevelStatusEffectHeroFilter{};
    const auto words = Split(text, " ", EmptyParts::Keep);
    const auto mode = modes.find(ToLower(words[0]));
    if (words.size() >= 2 && mode != modes.end())
        return LevelStatusEffectHeroFilter{mode->second, {words.begin() + 1, words.end()}};
    Logger::Error(words.size() < 2 ? "TryParseLevelStatusHeroFilterString Failed, string did not contain 2 parts"
                                   : "TryParseLevelStatusHeroFilterString Failed, filter type not recognized",
                  Owner::Default);
    return {};
}
} // namespace LevelUtility
