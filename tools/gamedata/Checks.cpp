#include "tools/gamedata/Checks.h"
#include <algorithm>

using nlohmann::json;

using RowsByKey = std::map<std::string, const Row*>;

// Calls it with each object in there, the outer ones first.
template <class Function>
static void ForEachObject(const json& value, Function&& function)
{
    if (value.is_object()) function(value);
    if (value.is_structured())
        for (const json& item : value) ForEachObject(item, function);
}

static RowsByKey RowsOf(const std::vector<FamilyRows>& families, const std::string& name)
{
    RowsByKey rows;
    for (const FamilyRows& family : families)
        if (family.name == name)
            for (const RowList& list : family.lists)
                for (const Row& row : list.rows) rows.emplace(row.key.empty() ? row.place : row.key, &row);
    return rows;
}

static std::string TextOf(const json& object, const char* member)
{
    const auto found = object.find(member);
    return found != object.end() && found->is_string() ? found->get<std::string>() : "";
}

// --- scripts

static void CheckVariables(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    std::set<std::string> ofHeroes{"hero_asc", "hero_skill"};
    for (const char* family : {"HeroStatsVariablesData", "TraitVariablesFloatData"})
        for (const auto& [key, row] : RowsOf(families, family))
            ForEachObject(row->value, [&](const json& item) { ofHeroes.insert(TextOf(item, "Variable")); });

    for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
    {
        // These the battle sets.
        std::set<std::string> own{"processed_damage", "processed_heal", "hero_sell_value",
                                  "crit_chance",      "hero_asc",       "hero_skill"};
        ForEachObject(script->value, [&](const json& item) {
            own.insert(TextOf(item, "Name"));
            if (item.contains("Operation")) own.insert(TextOf(item, "VarName"));
        });
        ForEachObject(script->value, [&](const json& item) {
            const std::string name = TextOf(item, "VarName");
            const std::string source = TextOf(item, item.contains("AttrType") ? "AttrType" : "ValueSource");
            if (source == "LocalVariable" && !own.contains(name))
                mistakes.Add(script->place, "nobody sets the variable " + name);
            if (source == "SkillProfileVariable" && !ofHeroes.contains(name))
                mistakes.Add(script->place, "no hero or trait has $" + name);
        });
    }
}

// One that can't be read takes all variables of its hero with it.
static void CheckHeroVariables(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, row] : RowsOf(families, "HeroStatsVariablesData"))
        ForEachObject(row->value, [&](const json& variable) {
            const std::string type = TextOf(variable, "VarType");
            if (type == "Range" || type == "StatusEffect" || !variable.contains("VarData")) return;
            for (const json& value : variable["VarData"])
                if (const std::string text = value.is_string() ? value.get<std::string>() : "";
                    text.find_first_not_of("-.0123456789") != text.npos)
                    mistakes.Add(row->place, TextOf(variable, "Variable") + ": " + text + " is no number");
        });
}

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

static void CheckStep(const Map& map, const std::string& path, int x, int y, Mistakes& mistakes)
{
    const std::string place = "the path " + path + " at [" + std::to_string(x) + ", " + std::to_string(y) + "] ";
    const json* tile = map.Tile(x, y);
    if (!tile) return mistakes.Add(map.row.place, place + "lies outside the map");
    if (TextOf(*tile, "PlacementType").starts_with("NOPLACEMENT"))
        mistakes.Add(map.row.place, place + "leads over scenery");
    for (int besideY = y - 1; besideY <= y + 1; besideY++)
        for (int besideX = x - 1; besideX <= x + 1; besideX++)
            if (const json* beside = map.Tile(besideX, besideY); beside && beside->value("IsObstruction", false))
                return mistakes.Add(map.row.place, place + "is blocked by an obstruction");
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
    CheckStep(map, name, points[0].first, points[0].second, mistakes);
    for (std::size_t i = 1; i < points.size(); i++)
    {
        auto [x, y] = points[i - 1];
        const auto [toX, toY] = points[i];
        if (x != toX && y != toY) mistakes.Add(map.row.place, "the path " + name + " doesn't follow the tiles");
        while (x != toX || y != toY)
        {
            x += (toX > x) - (toX < x);
            y += (toY > y) - (toY < y);
            CheckStep(map, name, x, y, mistakes);
        }
    }
}

// --- levels

static void CheckWaves(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey maps = RowsOf(families, "Maps"), scripts = RowsOf(families, "LevelCombatControllerData"),
                    waves = RowsOf(families, "EnemyWaveData");
    const auto checkScript = [&](const std::string& scriptId, const Row& level, const Row& map) {
        const auto script = scripts.find(scriptId);
        if (script == scripts.end()) return;
        std::set<std::string> paths;
        for (const json& path : map.value.value("Paths", json::array())) paths.insert(TextOf(path, "PathEnumId"));
        ForEachObject(script->second->value, [&](const json& step) {
            const auto wave = waves.find(TextOf(step, "WaveData"));
            if (wave == waves.end()) return;
            std::set<std::string> told;
            ForEachObject(wave->second->value, [&](const json& enemy) {
                const std::string path = enemy.contains("SpawnPath") ? TextOf(enemy, "SpawnPath") : "Default";
                if (!paths.contains(path) && told.insert(path).second)
                    mistakes.Add(wave->second->place, "the map of " + level.key + " has no path " + path);
            });
        });
    };
    for (const char* family : {"RawGameplayLevelData", "RawGameplayLevelDataPvp"})
        for (const auto& [key, level] : RowsOf(families, family))
            ForEachObject(level->value, [&](const json& battle) {
                const auto map = maps.find("mapdata-" + TextOf(battle, "MapDataAsset"));
                if (map == maps.end()) return;
                for (const char* script : {"LevelCombatId", "SuddenDeathLevelCombatId"})
                    checkScript(TextOf(battle, script), *level, *map->second);
            });
}

void CheckSense(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    if (!mistakes.lines.empty()) return; // rows that are wrong in themselves come first
    CheckVariables(families, mistakes);
    CheckHeroVariables(families, mistakes);
    for (const auto& [key, row] : RowsOf(families, "Maps"))
        for (const json& path : row->value.value("Paths", json::array())) CheckPath({*row}, path, mistakes);
    CheckWaves(families, mistakes);
}
