#include "tools/gamedata/checks/Checks.h"
#include <algorithm>

using nlohmann::json;

// --- maps

namespace
{
struct Map
{
    const Row& row;
    int width = row.value.value("Width", 0), height = row.value.value("Height", 0);

    const json* Tile(int x, int y) const
    {
        const json& tiles = row.value["Tiles"];
        const auto index = static_cast<std::size_t>(y * width + x);
        return x < 0 || y < 0 || x >= width || y >= height || index >= tiles.size() ? nullptr : &tiles[index];
    }
};
} // namespace

static bool IsFree(const Map& map, const std::string& path, int x, int y, Mistakes& mistakes)
{
    const std::string place = "the path " + path + " at [" + std::to_string(x) + ", " + std::to_string(y) + "] ";
    const json* tile = map.Tile(x, y);
    std::string fault = !tile ? "lies outside the map" : "";
    if (tile && TextOf(*tile, "PlacementType").starts_with("NOPLACEMENT")) fault = "leads over scenery";
    for (int besideY = y - 1; besideY <= y + 1; besideY++)
        for (int besideX = x - 1; besideX <= x + 1; besideX++)
            if (const json* beside = map.Tile(besideX, besideY); beside && beside->value("IsObstruction", false))
                fault = "is blocked by an obstruction";
    if (!fault.empty()) mistakes.Add(map.row.place, place + fault);
    return fault.empty();
}

static void CheckPath(const Map& map, const json& path, Mistakes& mistakes)
{
    const std::string name = TextOf(path, "PathEnumId");
    std::vector<std::pair<int, int>> points;
    for (const json& point : path.value("Points", json::array()))
        points.emplace_back(point.is_array() ? point.at(0) : point.at("X"),
                            point.is_array() ? point.at(1) : point.at("Y"));
    if (points.size() < 2) return mistakes.Add(map.row.place, "the path " + name + " has no two points");
    const auto [endX, endY] = points.back();
    if (endX > 0 && endY > 0 && endX < map.width - 1 && endY < map.height - 1)
        mistakes.Add(map.row.place, "the path " + name + " ends within the map");
    if (name.find("Flying") != name.npos) return;
    if (!IsFree(map, name, points[0].first, points[0].second, mistakes)) return;
    for (std::size_t i = 1; i < points.size(); i++)
    {
        auto [x, y] = points[i - 1];
        const auto [toX, toY] = points[i];
        if (x != toX && y != toY) mistakes.Add(map.row.place, "the path " + name + " doesn't follow the tiles");
        while (x != toX || y != toY)
        {
            x += (toX > x) - (toX < x);
            y += (toY > y) - (toY < y);
            if (!IsFree(map, name, x, y, mistakes)) return;
        }
    }
}

// --- battles

// Finds enemies without health or speed: a battle with them would never end.
static void CheckEnemies(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey rows = RowsOf(families, "EnemyLevelData");
    for (const auto& [key, enemy] : RowsOf(families, "EnemyData"))
    {
        const auto found = rows.find(TextOf(enemy->value, "EnemyLevelsId"));
        if (found == rows.end()) continue;
        const Row& levels = *found->second;
        if (levels.value.empty()) mistakes.Add(levels.place, "has no levels");
        for (std::size_t i = 0; i < levels.value.size(); i++)
            for (const char* member : {"MaxHealth", "MoveSpeed"})
                if (levels.value[i].value(member, 0.0) <= 0)
                    mistakes.Add(levels.place + "[" + std::to_string(i) + "]." + member, "expected more than 0");
    }
}

static void CheckRestarts(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, wave] : RowsOf(families, "EnemyWaveData"))
        ForEachObject(wave->value, wave->place, [&](const json& enemy, const std::string& place) {
            if (enemy.value("RestartWave", false) && enemy.value("SpawnTime", 0.0) <= 0)
                mistakes.Add(place + ".SpawnTime", "the wave restarts at once, again and again: expected more than 0");
        });
}

static void CheckWaves(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey maps = RowsOf(families, "Maps"), scripts = RowsOf(families, "LevelCombatControllerData"),
                    waves = RowsOf(families, "EnemyWaveData"), enemies = RowsOf(families, "EnemyData"),
                    stats = RowsOf(families, "EnemyLevelData");
    const auto isWalking = [&](const std::string& enemy) {
        const auto row = enemies.find(enemy);
        return row != enemies.end() && TextOf(row->second->value, "AirGroundType") == "Grounded";
    };
    const auto hasHealth = [&](const std::string& enemy, int level) {
        const auto row = enemies.find(enemy);
        const auto levels =
            row == enemies.end() ? stats.end() : stats.find(TextOf(row->second->value, "EnemyLevelsId"));
        return levels == stats.end() || std::ranges::any_of(levels->second->value, [&](const json& one) {
                   return one.value("Level", 0) <= level;
               });
    };
    std::set<std::string> stranded; // those already reported, since several levels may share a wave
    bool restarts = false;          // whether a wave of the battle does
    bool pays = false;              // whether time or an enemy does
    const auto checkScript = [&](const std::string& scriptId, const Row& level, int spawnLevel, const Row& map,
                                 bool isMatch) {
        const auto script = scripts.find(scriptId);
        if (script == scripts.end()) return;
        std::set<std::string> paths;
        for (const json& path : map.value.value("Paths", json::array())) paths.insert(TextOf(path, "PathEnumId"));
        ForEachObject(script->second->value, "", [&](const json& step, const std::string&) {
            const auto wave = waves.find(TextOf(step, "WaveData"));
            if (wave == waves.end()) return;
            std::set<std::string> told;
            ForEachObject(wave->second->value, wave->second->place, [&](const json& enemy, const std::string& place) {
                restarts = restarts || enemy.value("RestartWave", false);
                pays = pays || enemy.value("BountyMin", 0) > 0 || enemy.value("BountyMax", 0) > 1;
                const std::string unit = TextOf(enemy, "UnitSpawned");
                const int enemyLevel = std::max(1, spawnLevel + enemy.value("SpawnLevelOffset", 0));
                if (!hasHealth(unit, enemyLevel) && told.insert(unit).second)
                    mistakes.Add(place,
                                 unit + " has no health at level " + std::to_string(enemyLevel) + ", in " + level.key);
                const std::string path = enemy.contains("SpawnPath") ? TextOf(enemy, "SpawnPath") : "Default";
                if (!paths.contains(path) && told.insert(path).second)
                    mistakes.Add(place, "the map of " + level.key + " has no path " + path);
                if (!isMatch && path.starts_with("Flying") && isWalking(unit) && stranded.insert(place).second)
                    mistakes.Add(place, "walks on " + path + ", where the first wall stops it for good");
            });
        });
    };
    for (const char* family : {"RawGameplayLevelData", "RawGameplayLevelDataPvp"})
        for (const auto& [key, level] : RowsOf(families, family))
            ForEachObject(level->value, "", [&](const json& battle, const std::string&) {
                const auto map = maps.find("mapdata-" + TextOf(battle, "MapDataAsset"));
                if (map == maps.end()) return;
                const bool isMatch = family != std::string_view("RawGameplayLevelData");
                // These lists need two values, one for each player or each camera.
                const Names pairs =
                    isMatch ? Names{"StartingCurrencies", "RegenRateCurrencies", "StartingHealths", "HeroLimits"}
                            : Names{"LevelCameras"};
                for (const std::string& list : pairs)
                    if (battle.value(list, json()).size() < 2)
                        mistakes.Add(level->place + "." + list, "expected two values");
                const int spawnLevel = battle.value("SpawnLevel", 0);
                if (!isMatch && spawnLevel < 1)
                    mistakes.Add(level->place + ".SpawnLevel", "enemies have no health below level 1");
                const json income =
                    battle.value(isMatch ? "RegenRateCurrencies" : "DeploymentEnergyRegenPerMinute", json());
                pays = std::ranges::any_of(income, [](const json& one) { return one > 0; });
                restarts = false;
                for (const char* script : {"LevelCombatId", "SuddenDeathLevelCombatId"})
                    checkScript(TextOf(battle, script), *level, spawnLevel, *map->second, isMatch);
                if (pays && battle.value("CurrencyCap", 0) < 1)
                    mistakes.Add(level->place + ".CurrencyCap", "is needed: the player would get no points");
                if (isMatch && !restarts && TextOf(battle, "SuddenDeathLevelCombatId").empty())
                    mistakes.Add(level->place + ".SuddenDeathLevelCombatId",
                                 "is needed unless a wave restarts: the match might never end");
            });
}

// Checks the numbers by which battles identify steps. Only variants for different test groups may share one.
static void CheckSteps(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, script] : RowsOf(families, "LevelCombatControllerData"))
    {
        Names numbers;
        bool hasEnemies = false; // in rounds, players may send them
        ForEachObject(script->value, script->place, [&](const json& step, const std::string& place) {
            hasEnemies = hasEnemies || !TextOf(step, "WaveData").empty() || step.contains("SendMoreWaveDatas") ||
                         TextOf(step, "Action") == "StartRound";
            const std::string number = TextOf(step, "StepId");
            if (number.empty() || number.find_first_not_of("-0123456789") != number.npos)
                mistakes.Add(place + ".StepId", "expected a whole number");
            else if (!numbers.insert(number + TextOf(step, "AbTestType")).second)
                mistakes.Add(place + ".StepId", "there is another step " + number);
        });
        if (!hasEnemies) mistakes.Add(script->place, "has no waves");
    }
}

static void CheckConditions(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, script] : RowsOf(families, "LevelCombatControllerData"))
        ForEachObject(script->value, script->place, [&](const json& step, const std::string& place) {
            const std::string action = TextOf(step, "Action");
            if (action.starts_with("Spawn") && action != "SpawnWave")
                mistakes.Add(place + ".Action", "the script ends here: nobody comes, and no next wave");
            const bool hasOtherUse = step.contains("ConditionValue") || step.contains("SendMoreWaveDatas");
            if ((action.empty() || action == "SpawnWave") && TextOf(step, "WaveData").empty() && !hasOtherUse)
                mistakes.Add(place + ".WaveData", "is needed: the step does nothing");
            if (!TextOf(step, "ConditionType").starts_with("Percent")) return;
            const double percent = step.value("ConditionValue", 0.0);
            if (percent > 100) mistakes.Add(place + ".ConditionValue", "above 100 percent, the next wave never comes");
            if (percent > 0 && action == "Wait")
                mistakes.Add(place + ".ConditionType", "only a wave has enemies to count: the next never comes");
        });
}

// Whether players choose the campaign's levels on a map: those of the arena and the tower have screens of their own.
static bool HasMap(const json& campaign)
{
    return Names{"", "Story", "Dungeon", "EquipmentDungeon"}.contains(TextOf(campaign, "Category")) &&
           !Names{"test", "hidden"}.contains(TextOf(campaign, "CampaignState"));
}

// Finds levels that no map has a place for, or whose stars would count for another campaign than the one that has them.
static void CheckPlaces(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes)
{
    const RowsByKey levels = RowsOf(families, "LevelData"), campaigns = RowsOf(families, "CampaignData");
    std::map<std::string, Names> found; // the campaigns of each level
    for (const auto& [key, row] : RowsOf(families, "CampaignLevelsData"))
    {
        ForEachObject(row->value, "",
                      [&](const json& item, const std::string&) { found[TextOf(item, "Level")].insert(key); });
        const auto campaign = campaigns.find(key);
        const std::string name = campaign == campaigns.end() ? "" : TextOf(campaign->second->value, "LevelsMap");
        if (name.empty() && campaign != campaigns.end() && HasMap(campaign->second->value))
            mistakes.Add(campaign->second->place + ".LevelsMap", "is needed");
        const auto map = assets.find("asset." + name);
        if (map == assets.end()) continue;
        const auto isShown = [&](const json& item) {
            const auto level = levels.find(TextOf(item, "Level"));
            return !item.contains("AbTestType") && level != levels.end() &&
                   TextOf(level->second->value.is_array() ? level->second->value[0] : level->second->value,
                          "LevelState")
                       .empty();
        };
        const auto places = static_cast<std::ptrdiff_t>(map->second.size());
        if (std::ranges::count_if(row->value, isShown) > places)
            mistakes.Add(row->place, name + " has only " + std::to_string(places) + " places for levels");
    }
    for (const auto& [key, row] : levels)
        if (!found.contains(key))
            mistakes.Add(row->place, "is not in CampaignLevelsData");
        else
            ForEachObject(row->value, row->place, [&](const json& item, const std::string& place) {
                if (!found[key].contains(TextOf(item, "CampaignId")))
                    mistakes.Add(place + ".CampaignId", "the level is in " + *found[key].begin());
                if (TextOf(item, "GameplayData").empty() && !item.value("Locked", false))
                    mistakes.Add(place + ".GameplayData", "is needed unless the level is Locked");
            });
}

void CheckLevels(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes)
{
    for (const auto& [key, row] : RowsOf(families, "Maps"))
        for (const json& path : row->value.value("Paths", json::array())) CheckPath({*row}, path, mistakes);
    CheckEnemies(families, mistakes);
    CheckRestarts(families, mistakes);
    CheckWaves(families, mistakes);
    CheckSteps(families, mistakes);
    CheckConditions(families, mistakes);
    CheckPlaces(families, assets, mistakes);
}
