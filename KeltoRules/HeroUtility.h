#pragma once
// The rules of a hero's progress that the client and the battle share: its limits, and the cost of its deployment.
//
//     const int cap = HeroUtility::GetLevelCap(heroRow, evolution, gameData);
//
// If the game data has no rows for a hero's natural stars, its caps are 0.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoRules/HeroSnapshot.h"
#include <array>

namespace data
{
struct HeroDataT;
struct HeroAscensionDataT;
struct LevelDataT;
} // namespace data

namespace sim
{
struct HeroRules;

// The ascensions that unlock a hero's first, second and third traits.
inline constexpr std::array TRAIT_REQUIRED_ASCENSION = {0, 3, 6};

struct HeroUtility
{
    // Returns null and logs an error if there is no such hero.
    static const data::HeroDataT* GetHeroData(std::string_view heroId, const IGameDataProvider& gameData);

    // Creates a hero for the team of a computer player, without equipment, and with an empty Randomization.
    static HeroSnapshot CreateFake(std::string_view heroId, int level, int ascension, int evolution, int skill);

    // Adjusts the heroes to the level: some levels prescribe each hero's progress.
    static std::vector<HeroSnapshot> NormalizeHeroProgression(std::vector<HeroSnapshot> heroes,
                                                              const data::LevelDataT& level,
                                                              const IGameDataProvider& gameData);

    // Returns the step to the next ascension; null after the last one.
    static const data::HeroAscensionDataT* GetAscensionData(int natStar, int ascension,
                                                            const IGameDataProvider& gameData);

    static int GetMaxEvolution(int natStar, const IGameDataProvider& gameData);
    static int GetMaxAscension(int natStar, int evolution, const IGameDataProvider& gameData);
    static int GetMaxSkillRank(int natStar, int evolution, int ascension, const IGameDataProvider& gameData);
    static int GetLevelCap(const data::HeroDataT* row, int evolution, const IGameDataProvider& gameData);

    // Return the cost of deploying the hero, without and with the reduction from its stats.
    static int GetBaseCost(const HeroSnapshot& hero, const IGameDataProvider& gameData);
    static int GetAdjustedCost(const HeroSnapshot& hero, const HeroRules& rules);
};
} // namespace sim
