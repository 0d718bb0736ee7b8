// All stats of a hero take less than 5 microseconds.
#include "KeltoRules/HeroStatsUtility.h"
#include "KeltoRules/HeroVariables.h"
#include "tests/support/SampleGameData.h"
#include <benchmark/benchmark.h>

using namespace sim;

static const HeroSnapshot hero{.Id = "hero_ember_mage",
                               .Level = 30,
                               .Ascension = 6,
                               .Evo = 6,
                               .Skill = 5,
                               .Randomization = {{"trait_sturdy", "trait_keen", "trait_giant_slayer"},
                                                 "personality_brave",
                                                 "upgrade_even",
                                                 {StatTypes::MaxHealth, StatTypes::AttackDamage},
                                                 {0.5f, 0.5f}},
                               .EquipmentInfos =
                                   std::vector<EquipmentInfo>(8, {.set = "set_vigor",
                                                                  .star = 5,
                                                                  .level = 10,
                                                                  .primaryStat = StatTypes::PercentMaxHealthIncrease,
                                                                  .subStats = {{StatTypes::CritChance, 1},
                                                                               {StatTypes::CritDamageMult, 2},
                                                                               {StatTypes::PercentEvasion, 3},
                                                                               {StatTypes::PercentArmorIncrease, 0}}})};

static void AllStatsOfAHero(benchmark::State& state)
{
    const SampleGameData gameData;
    const SkillDefinitionLibrary skills(gameData.GetResource<SO_SkillScripts>());
    const HeroVarSystem variables(gameData);
    const HeroRules rules{gameData, skills, variables};
    for (auto _ : state) benchmark::DoNotOptimize(HeroStatsUtility::GetCoreStatsForHero(hero, rules));
}
BENCHMARK(AllStatsOfAHero);
