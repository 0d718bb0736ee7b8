#pragma once
// Computes a hero's stats from its progress. Hero screens and the battle both use this, so their numbers agree.
//
//     const HeroRules rules{gameData, skills, variables};
//     float armor = HeroStatsUtility::GetCompositeStatForHero(CompositeStatTypes::TotalArmor, hero, rules);
//     float next = HeroStatsUtility::GetCoreStatForHero(StatTypes::MaxHealth, hero, rules, {.Level = hero.Level + 1});
//
// If game data for a stat is missing, the stat is 0 or lacks that part. Not every such case is logged.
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

// The data that a hero's stats and costs are computed from.
struct HeroRules
{
    const IGameDataProvider& gameData;
    const ISkillDefinitionProvider& skills;
    const HeroVarSystem& variables;
};

// The sources of a hero's stats.
enum class StatSourceFlag : std::int32_t
{
    None = 0,
    ScaledBase = 1, // grows with the level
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

// Replaces parts of the hero's progress, to show what its stats would be.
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

    // Returns all core stats with which the hero goes into battle.
    static BasicStats GetCoreStatsForHero(const HeroSnapshot& hero, const HeroRules& rules);

    // Returns the row of the hero's current skill rank.
    static const data::HeroStatsSkillRankDataT* GetHeroStatsSkillRankData(const HeroSnapshot& hero,
                                                                          const IGameDataProvider& gameData);

    // Returns the value of a trait's variable, which depends on the trait's quality.
    static std::optional<float> TryGetTraitVariableValue(std::string_view name, const data::TraitsDataT* trait,
                                                         const IGameDataProvider& gameData);
};
} // namespace sim
