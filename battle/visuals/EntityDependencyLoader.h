#pragma once
// Loads everything that the abilities of heroes, enemies, runes and gadgets need: the scripts they lead to, with their
// status effects, ranges, projectiles, icons and effects.
//
//     const auto result = co_await EntityDependencyLoader::LoadEnemy("goblin", "main_combat");
//     if (!EntityDependencyLoader::Check(result)) ...                 // the goblin can't fight; the log says why
//
// Effects for the cache group of battles, "main_combat", are loaded in the background; for other groups, the loader
// waits for them.
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Logger.h"
#include <map>
#include <set>

namespace sim
{
class GridRange;
struct SkillData;
} // namespace sim

namespace battle
{
struct EntityDependencyLoader
{
    enum class Severity
    {
        Minor,
        Major // the unit can't be used
    };

    struct Error
    {
        Severity severity = Severity::Major;
        std::string message;
        LogFields data;
    };

    struct LoadResult
    {
        std::vector<Error> Errors;
        std::map<std::string, const sim::SkillData*> ScriptAssets;
        std::map<std::string, const sim::GridRange*> RangeAssets;
        std::set<std::string> StatusEffectIds, ProjectileDefIds;
    };

    using Addresses = std::vector<std::string>;

    static Task<LoadResult> LoadHero(sim::HeroSnapshot hero, std::string cacheGroup);
    static Task<LoadResult> LoadEnemy(std::string enemyId, std::string cacheGroup);
    static Task<LoadResult> LoadLevel(std::string levelId, std::string cacheGroup);
    static Task<LoadResult> LoadGadget(std::string gadgetId, std::string cacheGroup);
    static Task<LoadResult> LoadRune(std::string runeId, std::string cacheGroup);

    // For a hero, the scripts' variables are followed through all ranks that it can ever reach.
    static Task<LoadResult> LoadScriptingDependencies(std::string rootId, std::string cacheGroup, Addresses scripts,
                                                      Addresses statusEffectIds);

    // Logs the errors up to the first major one. Returns false if there is a major one.
    static bool Check(const LoadResult& result);
};
} // namespace battle
