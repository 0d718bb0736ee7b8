#include "services/heroes/Hero.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoRules/HeroUtility.h"
#include <algorithm>

using sim::HeroUtility;

namespace
{
const IGameDataProvider& GameData()
{
    return The<GameDataService>();
}

// Returns the first row with this key for which `holds` is true; null if there is none.
template <class Set, class Holds>
const auto* Find(int key, Holds holds)
{
    const auto* rows = GameData().GetItem<Set>(std::to_string(key));
    if (!rows) return static_cast<decltype(rows->data())>(nullptr);
    const auto row = std::ranges::find_if(*rows, holds);
    return row == rows->end() ? nullptr : &*row;
}
} // namespace

// --- Rows

const data::HeroDataT* Hero::GetHeroData(std::string_view heroId)
{
    return HeroUtility::GetHeroData(heroId, GameData());
}

std::vector<const data::HeroDataT*> Hero::GetHeroesData(HeroRecords& heroes)
{
    std::vector<const data::HeroDataT*> rows;
    std::erase_if(heroes, [&](const HeroRecord& hero) {
        const auto* row = GetHeroData(hero->HeroId);
        if (row) rows.push_back(row);
        return !row;
    });
    return rows;
}

// --- Limits

int Hero::GetMaxEvolution(int natStar)
{
    return HeroUtility::GetMaxEvolution(natStar, GameData());
}

int Hero::GetMaxAscension(int natStar, int evolution)
{
    return HeroUtility::GetMaxAscension(natStar, evolution, GameData());
}

int Hero::GetMaxSkillRank(int natStar, int evolution, int ascension)
{
    return HeroUtility::GetMaxSkillRank(natStar, evolution, ascension, GameData());
}

int Hero::GetLevelCap(const data::HeroDataT* row, int evolution)
{
    return HeroUtility::GetLevelCap(row, evolution, GameData());
}

int Hero::GetMaxAscensionPossible()
{
    int max = 0;
    if (const auto* steps = GameData().GetResource<SO_HeroAscensionData>())
        for (const std::string_view natStar : steps->GetKeys())
            for (const auto& step : *steps->GetItem(natStar)) max = std::max(max, step.AscensionLevel);
    return max;
}

HeroRecord Hero::BuildNewHero(std::string_view heroId)
{
    const auto* row = GetHeroData(heroId);
    return row ? std::make_shared<const HeroInstance>(HeroInstance::CreateFake(row->Id, 1, 0, row->NatStar)) : nullptr;
}

HeroRecord Hero::BuildMaxedHero(std::string_view heroId)
{
    const auto* row = GetHeroData(heroId);
    if (!row) return nullptr;
    const int evolution = GetMaxEvolution(row->NatStar);
    const int ascension = GetMaxAscension(row->NatStar, evolution);
    return std::make_shared<const HeroInstance>(
        HeroInstance::CreateFake(row->Id, GetLevelCap(row, evolution), ascension, evolution,
                                 GetMaxSkillRank(row->NatStar, evolution, ascension)));
}

// --- Stats and scores

int Hero::ComputeHeroScore(const sim::HeroSnapshot& hero)
{
    return KeltoSystems::HeroScore::CalculateVarnoScore(GameData(), hero.Id.Str(), hero.Evo, hero.Level, hero.Ascension,
                                                        hero.Skill, hero.Randomization.TraitIds, {});
}

// --- Their next steps

const data::HeroLevelDataT* Hero::GetHeroLevelData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    return row ? GetHeroLevelData(hero.Level, row->NatStar, hero.Evolution) : nullptr;
}

const data::HeroLevelDataT* Hero::GetHeroLevelData(int level, int natStar, int evolution)
{
    return Find<SO_HeroLevelData>(
        evolution, [&](const auto& step) { return step.HeroLevel == level && step.MinHeroStar <= natStar; });
}

const data::HeroEvolutionDataT* Hero::GetNextEvolutionData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    if (!row) return nullptr;
    return Find<SO_HeroEvolutionData>(row->NatStar,
                                      [&](const auto& step) { return step.EvolutionLevel == hero.Evolution + 1; });
}

const data::HeroAscensionDataT* Hero::GetAscensionData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    return row ? HeroUtility::GetAscensionData(row->NatStar, hero.Ascension, GameData()) : nullptr;
}

const data::HeroSkillRankDataT* Hero::GetNextSkillRankData(const HeroInstance& hero)
{
    const auto* row = GetHeroData(hero.HeroId);
    if (!row) return nullptr;
    return Find<SO_HeroSkillRankData>(row->NatStar,
                                      [&](const auto& step) { return step.SkillRankLevel == hero.Skill + 1; });
}
