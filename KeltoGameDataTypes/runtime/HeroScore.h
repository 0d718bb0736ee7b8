#pragma once
// The level caps of heroes, and the score of their strength, for screens and rules alike.
//
//     const int cap = KeltoSystems::Hero::GetLevelCap(heroId, evolution, *gameData);
//     const int score = KeltoSystems::HeroScore::CalculateVarnoScore(*gameData, heroId, evolution, level, ascension,
//                                                                    skill, traitIds, {});
//
// These functions throw std::out_of_range for a hero or a progress that game data doesn't know.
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
    // The highest hero level at an evolution level; 0 where there is none.
    static int GetLevelCap(std::string_view heroId, int heroEvolutionLevel, const IGameDataProvider& gameData);
};

struct HeroScore
{
    // How the hero's stats grow at an evolution level. Nothing where there is no such level.
    static const data::HeroScalingDataT* GetScalingData(const data::HeroDataT& hero, int evolution,
                                                        const IGameDataProvider& gameData);

    struct EquipmentScoreData
    {
        int Level;
        data::LootQuality Rarity;
        int Stars;
        int Ascension;
        std::string Set; // empty for none
    };

    static int CalculateVarnoScore(const IGameDataProvider& gameData, std::string_view heroId, int evolution, int level,
                                   int ascension, int skill, const std::vector<Text>& traitIds,
                                   const std::vector<EquipmentScoreData>& equipment);

    static float CalculateEquipmentStore(const IGameDataProvider& gameData,
                                         const std::vector<EquipmentScoreData>& equipment);
};
} // namespace KeltoSystems
