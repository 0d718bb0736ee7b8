#include "KeltoRules/HeroUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoRules/HeroStatsUtility.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Numbers.h"
#include "ZorvikCore/UniqueId.h"
#include <algorithm>

namespace sim
{
// Returns the rows of a data set for heroes with this many natural stars.
template <class Set>
static const typename Set::ItemType& StepsOf(int natStar, const IGameDataProvider& gameData)
{
    static const typename Set::ItemType none;
    const auto* steps = gameData.GetItem<Set>(std::to_string(natStar));
    return steps ? *steps : none;
}

template <class Steps, class IsWanted>
static const typename Steps::value_type* FindStep(const Steps& steps, IsWanted isWanted)
{
    const auto step = std::find_if(steps.begin(), steps.end(), isWanted);
    return step == steps.end() ? nullptr : &*step;
}

const data::HeroDataT* HeroUtility::GetHeroData(std::string_view heroId, const IGameDataProvider& gameData)
{
    const auto* row = gameData.GetItem<SO_HeroData>(heroId);
    if (!row) Logger::Error("missing hero", Owner::Tag10, {{"id", std::string(heroId)}});
    return row;
}

HeroSnapshot HeroUtility::CreateFake(std::string_view heroId, int level, int ascension, int evolution, int skill)
{
    return {.Id = heroId,
            .HeroUniqueId = ::HeroUniqueId(UniqueId::NewRandom()),
            .Level = level,
            .Ascension = ascension,
            .Evo = evolution,
            .Skill = skill};
}

std::vector<HeroSnapshot> HeroUtility::NormalizeHeroProgression(std::vector<HeroSnapshot> heroes,
                                                                const data::LevelDataT& level,
                                                                const IGameDataProvider& gameData)
{
    if (level.Normalizer.Str().empty()) return heroes;
    const auto* normal = gameData.GetItem<SO_HeroProgressionNormalizer>(level.Normalizer);
    if (!normal) return heroes;
    for (HeroSnapshot& hero : heroes)
    {
        if (normal->Level != -1) hero.Level = normal->Level;
        if (normal->Ascension != -1) hero.Ascension = normal->Ascension;
        if (normal->Evolution != -1) hero.Evo = normal->Evolution;
        if (normal->Skill != -1) hero.Skill = normal->Skill;
    }
    return heroes;
}

const data::HeroAscensionDataT* HeroUtility::GetAscensionData(int natStar, int ascension,
                                                              const IGameDataProvider& gameData)
{
    return FindStep(StepsOf<SO_HeroAscensionData>(natStar, gameData),
                    [&](const auto& step) { return step.AscensionLevel == ascension + 1; });
}

int HeroUtility::GetMaxEvolution(int natStar, const IGameDataProvider& gameData)
{
    int max = 0;
    for (const auto& step : StepsOf<SO_HeroEvolutionData>(natStar, gameData)) max = std::max(max, step.EvolutionLevel);
    return max;
}

int HeroUtility::GetMaxAscension(int natStar, int evolution, const IGameDataProvider& gameData)
{
    int max = 0;
    for (const auto& step : StepsOf<SO_HeroAscensionData>(natStar, gameData))
        if (step.MinEvolutionLevel <= evolution) max = std::max(max, step.AscensionLevel);
    return max;
}

int HeroUtility::GetMaxSkillRank(int natStar, int evolution, int ascension, const IGameDataProvider& gameData)
{
    int max = 0;
    for (const auto& step : StepsOf<SO_HeroSkillRankData>(natStar, gameData))
        if (step.MinEvolutionLevel <= evolution && step.MinAscensionLevel <= ascension)
            max = std::max(max, step.SkillRankLevel);
    return max;
}

static const data::HeroEvolutionDataT* FindEvolution(const data::HeroDataT& row, int evolution,
                                                     const IGameDataProvider& gameData)
{
    return FindStep(StepsOf<SO_HeroEvolutionData>(row.NatStar, gameData),
                    [&](const auto& step) { return step.EvolutionLevel == evolution; });
}

int HeroUtility::GetLevelCap(const data::HeroDataT* row, int evolution, const IGameDataProvider& gameData)
{
    const auto* step = row ? FindEvolution(*row, evolution, gameData) : nullptr;
    return step ? step->MaxHeroLevel : 0;
}

int HeroUtility::GetBaseCost(const HeroSnapshot& hero, const IGameDataProvider& gameData)
{
    const auto* row = GetHeroData(hero.Id, gameData);
    if (!row) return 0;
    int cost = row->Cost;
    if (const auto* evolution = FindEvolution(*row, hero.Evo, gameData)) cost += evolution->HeroCPCostModifier;
    const auto* ascensions = gameData.GetItem<SO_HeroStatsAscensionData>(hero.Id);
    if (!ascensions)
        Logger::Error("Hero missing ascension data", Owner::Tag10, {{"heroId", hero.Id}});
    else if (const auto* ascension =
                 FindStep(*ascensions, [&](const auto& step) { return step.AscensionLevel == hero.Ascension; }))
        cost += ascension->HeroCPCostModifier;
    return cost;
}

int HeroUtility::GetAdjustedCost(const HeroSnapshot& hero, const HeroRules& rules)
{
    const float less = HeroStatsUtility::GetCoreStatForHero(StatTypes::DeployCostFlatReduction, hero, rules);
    return GetBaseCost(hero, rules.gameData) - ToInteger(less);
}
} // namespace sim
