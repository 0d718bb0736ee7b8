#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "ZorvikCore/Numbers.h"
#include <cmath>
#include <map>

namespace KeltoSystems
{
using data::LootQuality;

static const data::HeroDataT& RequireHero(const IGameDataProvider& gameData, std::string_view id)
{
    const auto* hero = gameData.GetItem<SO_HeroData>(id);
    if (!hero) throw std::out_of_range("There is no hero " + std::string(id));
    return *hero;
}

int Hero::GetLevelCap(std::string_view heroId, int heroEvolutionLevel, const IGameDataProvider& gameData)
{
    const auto& hero = RequireHero(gameData, heroId);
    const auto* steps = gameData.GetItem<SO_HeroEvolutionData>(std::to_string(hero.NatStar));
    if (!steps) return 0;
    for (const auto& step : *steps)
        if (step.EvolutionLevel == heroEvolutionLevel) return step.MaxHeroLevel;
    return 0;
}

// Returns the value of a hero's traits, as a share of the best possible value for that many traits.
static float TraitFactor(const IGameDataProvider& gameData, const std::vector<Text>& traitIds)
{
    const Constants constants(gameData);
    float total = 0, best = 0;
    for (const Text& id : traitIds)
        if (const auto* trait = gameData.GetItem<SO_TraitsData>(id))
        {
            total += constants.GetHeroScoreIndividualTraitValue(trait->LootQuality);
            best += constants.GetHeroScoreIndividualTraitValue(LootQuality::Mythic);
        }
    return best == 0 ? total : total / best;
}

const data::HeroScalingDataT* HeroScore::GetScalingData(const data::HeroDataT& hero, int evolution,
                                                        const IGameDataProvider& gameData)
{
    if (evolution < 1 || static_cast<std::size_t>(evolution) > hero.HeroScalingIDs.size()) return nullptr;
    return gameData.GetItem<SO_HeroScalingData>(hero.HeroScalingIDs[static_cast<std::size_t>(evolution) - 1]);
}

int HeroScore::CalculateVarnoScore(const IGameDataProvider& gameData, std::string_view heroId, int evolution, int level,
                                   int ascension, int skill, const std::vector<Text>& traitIds,
                                   const std::vector<EquipmentScoreData>& equipment)
{
    const Constants constants(gameData);
    const auto& hero = RequireHero(gameData, heroId);
    const auto* scaling = GetScalingData(hero, evolution, gameData);
    if (!scaling) throw std::out_of_range(std::string(heroId) + " has no evolution " + std::to_string(evolution));
    const auto cap = static_cast<float>(Hero::GetLevelCap(heroId, evolution, gameData));

    const float start = scaling->StatStartingPercent;
    const float levelFactor = start + (static_cast<float>(level - 1) / (cap - 1)) * (scaling->StatMaxPercent - start);
    const float ascensionFactor =
        static_cast<float>(ascension) / static_cast<float>(constants.GetHeroScoreMaxAscension());
    const float skillFactor = static_cast<float>(skill) / static_cast<float>(constants.GetHeroScoreMaxSkillRank());

    const float levelWeight = constants.GetHeroScoreScalingWeight();
    const float ascensionWeight = constants.GetHeroScoreAscensionWeight();
    const float skillWeight = constants.GetHeroScoreSkillRankWeight();
    const float traitWeight = constants.GetHeroScoreTraitWeight();
    const float weights = levelWeight + ascensionWeight + skillWeight + traitWeight;
    const float factors = levelFactor * levelWeight + ascensionFactor * ascensionWeight + skillFactor * skillWeight +
                          TraitFactor(gameData, traitIds) * traitWeight;

    const float score =
        constants.GetHeroScoreMultiplier() * ((constants.GetPotentialMaxHeroScore(hero.NatStar) * factors) / weights);
    // Rounds halves to even.
    return ToInteger(std::nearbyint(static_cast<double>(score)) + CalculateEquipmentStore(gameData, equipment));
}

// Mythic items only count as much as common ones.
static float RarityValue(LootQuality rarity)
{
    switch (rarity)
    {
    case LootQuality::Uncommon: return 2;
    case LootQuality::Rare: return 4;
    case LootQuality::Epic: return 6;
    case LootQuality::Legendary: return 8;
    default: return 1;
    }
}

float HeroScore::CalculateEquipmentStore(const IGameDataProvider& gameData,
                                         const std::vector<EquipmentScoreData>& equipment)
{
    const Constants constants(gameData);
    const float levelWeight = constants.GetEquipScoreScalingWeight();
    const float rarityWeight = constants.GetEquipScoreRarityWeight();
    const float starWeight = constants.GetEquipScoreStarWeight();
    const float ascensionWeight = constants.GetEquipScoreAcensionWeight();
    const float weights = levelWeight + rarityWeight + starWeight + ascensionWeight;
    const float maxLevel = constants.GetEquipScoreMaxLevel();
    const float maxRarity = constants.GetEquipScoreMaxRarity();
    const float maxStars = constants.GetEquipScoreMaxStarLevel();
    const float maxAscension = constants.GetEquipScoreMaxAscensionLevel();

    float sum = 0;
    std::map<std::string, int> pieces; // the number of pieces of each set
    for (const auto& item : equipment)
    {
        sum += (rarityWeight * (RarityValue(item.Rarity) / maxRarity) +
                levelWeight * (static_cast<float>(item.Level) / maxLevel) +
                starWeight * (static_cast<float>(item.Stars) / maxStars) +
                ascensionWeight * (static_cast<float>(item.Ascension) / maxAscension)) /
               weights;
        if (item.Set.find_first_not_of(' ') != std::string::npos) pieces[item.Set]++;
    }

    int completePieces = 0;
    for (const auto& [id, count] : pieces)
        if (const auto* set = gameData.GetItem<SO_EquipmentSets>(id); set && set->SlotCount != 0)
            completePieces += count / set->SlotCount * set->SlotCount;

    return (sum * constants.GetEquipScorePotentialMaxScore()) * 0.125f +
           (constants.GetEquipScorePotentialSetScore() * static_cast<float>(completePieces)) * 0.125f;
}
} // namespace KeltoSystems
