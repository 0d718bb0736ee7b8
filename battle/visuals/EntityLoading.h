#pragma once
// Loads the units and objects of a battle, with their pictures and models, and everything that their abilities need.
//
//     const auto heroes = co_await LoadHeroes(snapshots, "main_combat", Models::Load);
//     if (!heroes.WasSuccessful()) ...
#include "KeltoRules/HeroSnapshot.h"
#include "ZorvikCore/Flow.h"
#include <set>
#include <string>
#include <vector>

class GameplayLevelData;

namespace battle
{
enum class Models
{
    Load,
    Skip // used by menus
};

struct HeroLoadingTaskResult
{
    bool Success = false;
    std::string ViewAsset; // the address of the hero's model
};

struct AllHeroesLoadedTaskResult
{
    std::vector<HeroLoadingTaskResult> HeroLoadResults; // up to the first that failed
    bool WasSuccessful() const { return HeroLoadResults.empty() || HeroLoadResults.back().Success; }
};

struct EnemyLoadingTaskResult
{
    bool Success = false;
    std::set<std::string> EnemyViewAddresses;
};

struct MapLoadingTaskResult
{
    bool Success = false;
    std::set<std::string> GadgetViewAddresses;
};

std::string ModelAddress(std::string_view assetName);
std::string ModelAddress(const sim::HeroSnapshot& hero); // for its evolution; empty for an unknown hero

Task<AllHeroesLoadedTaskResult> LoadHeroes(std::vector<sim::HeroSnapshot> heroes, std::string cacheGroup,
                                           Models models);
Task<bool> DownloadAndLoadHeroes(std::vector<sim::HeroSnapshot> heroes, std::string cacheGroup);
Task<EnemyLoadingTaskResult> LoadEnemies(std::vector<std::string> enemyIds);
Task<MapLoadingTaskResult> LoadMap(GameplayLevelData level);
} // namespace battle
