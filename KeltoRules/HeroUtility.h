#pragma once
// What the client and the battle agree on about a hero's progress: how far it can go, and what its deployment costs.
//
//     const int cap = HeroUtility::GetLevelCap(heroRow, evolution, gameData);
//
// Where game data say nothing about a hero's natural stars, its caps are 0.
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

// From which ascension on a hero has its first, second and third trait.
inline constexpr std::array TRAIT_REQUIRED_ASCENSION = {0, 3, 6};

struct HeroUtility
{
    // A missing row is logged.
    static const data::HeroDataT* GetHeroData(std::string_view heroId, const IGameDataProvider& gameData);

    // For teams that the computer plays: nothing rolled, no equipment.
    static HeroSnapshot CreateFake(std::string_view heroId, int level, int ascension, int evolution, int skill);

    // The heroes as the level wants them: some levels prescribe how far each hero has come.
    static std::vector<HeroSnapshot> NormalizeHeroProgression(std::vector<HeroSnapshot> heroes,
                                                              const data::LevelDataT& level,
                                                              const IGameDataProvider& gameData);

    // The step to the next ascension; nothing after the last.
    static const data::HeroAscensionDataT* GetAscensionData(int natStar, int ascension,
                                                            const IGameDataProvider& gameData);

    static int GetMaxEvolution(int natStar, const IGameDataProvider& gameData);
    static int GetMaxAscension(int natStar, int evolution, const IGameDataProvider& gameData);
    static int GetMaxSkillRank(int natStar, int evolution, int ascension, const IGameDataProvider& gameData);
    static int GetLevelCap(const data::HeroDataT* row, int evolution, const IGameDataProvider& gameData);

    // What deploying the hero costs, without and with what its stats take off.
    static int GetBaseCost(const HeroSnapshot& hero, const IGameDataProvider& gameData);
    static int GetAdjustedCost(const HeroSnapshot& hero, const HeroRules& rules);
};
} // namespace sim
