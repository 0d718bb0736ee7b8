#pragma once
// A hero's stats from how far it has come. Hero screens and the battle both ask here, so they show the same numbers.
//
//     const HeroRules rules{gameData, skills, variables};
//     float armor = HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalArmor, hero, rules);
//     float next = HeroStatsUtility::GetCoreStatForHero(StatTypes::MaxHealth, hero, rules, {.Level = hero.Level + 1});
//
// A stat that can't be computed for want of game data is logged, and is 0 or lacks the part in question.
#include "KeltoRules/Equipment.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoRules/Stats.h"

namespace data
{
struct HeroStatsSkillRankDataT;
struct TraitsDataT;
} // namespace data

class IGameDataProvider;

namespace sim
{
struct HeroSnapshot;
class HeroVarSystem;

// The data that the rules of heroes are computed from.
struct HeroRules
{
    const IGameDataProvider& gameData;
    const ISkillDefinitionProvider& skills;
    const HeroVarSystem& variables;
};

// What adds to a hero's stats.
enum class StatSourceFlag : std::int32_t
{
    None = 0,
    ScaledBase = 1, // by level
    Ascension = 2,
    Equipment = 4,
    Skill = 8,
    Personality = 16, // multiplies the base
    Upgrade = 32,
    Trait = 64,
    All = 127
};

constexpr StatSourceFlag operator|(StatSourceFlag a, StatSourceFlag b)
{
    return static_cast<StatSourceFlag>(static_cast<int>(a) | static_cast<int>(b));
}

// Replaces parts of the hero's progress, to show what his stats would be.
struct HeroStatOptions
{
    std::optional<int> Level;
    std::optional<int> Ascension;
    const std::vector<EquipmentInfo>* Equipment = nullptr;
    StatSourceFlag Sources = StatSourceFlag::All;
};

struct HeroStatsUtility
{
    static float GetCoreStatForHero(StatTypes stat, const HeroSnapshot& hero, const HeroRules& rules,
                                    const HeroStatOptions& options = {});
    static float GetCompositeStatForHero(CompositeStatTypes stat, const HeroSnapshot& hero, const HeroRules& rules,
                                         const HeroStatOptions& options = {});

    // All core stats, as the hero goes into battle.
    static BasicStats GetCoreStatsForHero(const HeroSnapshot& hero, const HeroRules& rules);

    // The row of the hero's present skill rank.
    static const data::HeroStatsSkillRankDataT* GetHeroStatsSkillRankData(const HeroSnapshot& hero,
                                                                          const IGameDataProvider& gameData);

    // How much a trait of this quality gives.
    static std::optional<float> TryGetTraitVariableValue(std::string_view name, const data::TraitsDataT* trait,
                                                         const IGameDataProvider& gameData);
};
} // namespace sim
