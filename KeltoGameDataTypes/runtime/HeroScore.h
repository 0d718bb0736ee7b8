#pragma once
// Computes the level caps and strength scores of heroes, for both screens and rules.
//
//     const int cap = KeltoSystems::Hero::GetLevelCap(heroId, evolution, *gameData);
//     const int score = KeltoSystems::HeroScore::CalculateVarnoScore(*gameData, heroId, evolution, level, ascension,
//                                                                    skill, traitIds, {});
//
// An unknown hero id throws std::out_of_range; for the score, so does an unknown evolution level.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "ZorvikCore/Text.h"

namespace data
{
struct HeroDataT;
struct HeroScalingDataT;
} // namespace data

namespace KeltoSystems
{
struct Hero
{
    // Returns the highest hero level at an evolution level; 0 if there is no such level.
    static int GetLevelCap(std::string_view heroId, int heroEvolutionLevel, const IGameDataProvider& gameData);
};

struct HeroScore
{
    // Returns how the hero's stats grow at an evolution level; null if there is no such level.
    static const data::HeroScalingDataT* GetScalingData(const data::HeroDataT& hero, int evolution,
                                                        const IGameDataProvider& gameData);

    struct EquipmentScoreData
    {
        int Level;
        data::LootQuality Rarity;
        int Stars;
        int Ascension;
        std::string Set; // empty without a set
    };

    static int CalculateVarnoScore(const IGameDataProvider& gameData, std::string_view heroId, int evolution, int level,
                                   int ascension, int skill, const std::vector<Text>& traitIds,
                                   const std::vector<EquipmentScoreData>& equipment);

    static float CalculateEquipmentStore(const IGameDataProvider& gameData,
                                         const std::vector<EquipmentScoreData>& equipment);
};
} // namespace KeltoSystems
