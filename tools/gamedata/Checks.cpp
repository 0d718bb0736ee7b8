#include "tools/gamedata/Checks.h"
#include "ZorvikCore/StandardParser.h"
#include <algorithm>
#include <regex>

using nlohmann::json;

using RowsByKey = std::map<std::string, const Row*>;

// Calls a function with each object in a value and the object's place, the outer ones first.
template <class Function>
static void ForEachObject(const json& value, const std::string& place, Function&& function)
{
    if (value.is_object())
    {
        function(value, place);
        for (const auto& [name, member] : value.items()) ForEachObject(member, place + "." + name, function);
    }
    if (value.is_array())
        for (std::size_t i = 0; i < value.size(); i++)
            ForEachObject(value[i], place + "[" + std::to_string(i) + "]", function);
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

using Names = std::set<std::string>;

// Returns the names of each hero's variables, by its id, and those of all traits, under "".
static std::map<std::string, Names> VariablesOfHeroes(const std::vector<FamilyRows>& families)
{
    std::map<std::string, Names> variables;
    for (const auto& [hero, row] : RowsOf(families, "HeroStatsVariablesData"))
        ForEachObject(row->value, "",
                      [&](const json& item, const std::string&) { variables[hero].insert(TextOf(item, "Variable")); });
    for (const auto& [trait, row] : RowsOf(families, "TraitVariablesFloatData"))
        ForEachObject(row->value, "",
                      [&](const json& item, const std::string&) { variables[""].insert(TextOf(item, "Variable")); });
    return variables;
}

// Returns the heroes that use each script, by the script's id.
static std::map<std::string, Names> UsersOfScripts(const std::vector<FamilyRows>& families)
{
    std::map<std::string, Names> users;
    for (const char* family : {"HeroData", "HeroStatsSkillRankData"})
        for (const auto& [hero, row] : RowsOf(families, family))
            ForEachObject(row->value, "", [&](const json& item, const std::string&) {
                for (const char* member : {"AutoAttack", "AbilityDef", "Talent1Def", "Talent2Def"})
                    users[TextOf(item, member)].insert(hero);
            });
    return users;
}

// Returns the hero's variable that a value refers to, such as "ability_power". Empty if it refers to none.
static std::string VariableOfHero(const json& value)
{
    const std::string number = TextOf(value, value.contains("AttrType") ? "AttrType" : "ValueSource");
    const std::string id = TextOf(value, value.contains("Source") ? "Source" : "SourceType");
    if (number == "SkillProfileVariable") return TextOf(value, "VarName");
    if (id == "HeroProgressionVariable") return TextOf(value, "Id");
    if (value.value("UseSkillProfileVarAsMultiplier", false)) return TextOf(value, "HeroVarName");
    return value.value("UseSkillProfileVarForMana", false) ? TextOf(value, "ManaCostVarName") : "";
}

static void CheckVariables(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const auto ofHeroes = VariablesOfHeroes(families), users = UsersOfScripts(families);
    Names read; // by any script: one may pass its variables to another
    for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
        ForEachObject(script->value, "",
                      [&](const json& item, const std::string&) { read.insert(TextOf(item, "VarName")); });
    const auto has = [&](const std::string& hero, const std::string& name) {
        const auto variables = ofHeroes.find(hero);
        return variables != ofHeroes.end() && variables->second.contains(name);
    };
    for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
    {
        // Variables that the battle itself sets.
        Names own{"processed_damage", "processed_heal", "hero_sell_value", "crit_chance",
                  "hero_asc",         "hero_skill",     "charges"};
        ForEachObject(script->value, "", [&](const json& item, const std::string&) {
            own.insert(TextOf(item, "Name"));
            if (item.contains("Value1")) own.insert(TextOf(item, "VarName"));
        });
        const auto heroes = users.find(key);
        ForEachObject(script->value, script->place, [&](const json& item, const std::string& place) {
            const std::string name = TextOf(item, "VarName");
            if (TextOf(item, "ValueSource") == "LocalVariable" && !own.contains(name))
                mistakes.Add(place, "nobody sets the variable " + name);
            if (const std::string declared = TextOf(item, "Name"); !declared.empty() && !read.contains(declared))
                mistakes.Add(place, "nobody reads the variable " + declared);

            const std::string wanted = VariableOfHero(item);
            if (wanted.empty() || wanted == "hero_asc" || wanted == "hero_skill") return;
            if (heroes != users.end())
            {
                for (const std::string& hero : heroes->second)
                    if (!has(hero, wanted)) mistakes.Add(place, hero + " has no $" + wanted);
            }
            else if (std::ranges::none_of(ofHeroes, [&](const auto& one) { return one.second.contains(wanted); }))
                mistakes.Add(place, "no hero or trait has $" + wanted);
        });
    }
}

// Finds steps and actions that look for targets without a range or a radius. Heroes' attacks need a range.
static void CheckReach(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const auto users = UsersOfScripts(families);
    for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
        ForEachObject(script->value, script->place, [&](const json& item, const std::string& place) {
            const bool isStep = item.contains("TargetFilter") || item.contains("FilterData");
            const bool isAction = item.value("TargetsReqToCast", 0) > 0;
            if ((!isStep && !isAction) || TextOf(item, "TargetingShape") == "Grid") return;
            const bool blocks = item.value("AddBlockedUnitsToValidTargets", false) &&
                                TextOf(script->value["CoreData"], "SkillProfile") != "EnemyAttack";
            const bool isHeroAttack = isAction && users.contains(key) &&
                                      Names{"", "BasicAttack"}.contains(TextOf(script->value, "ActionType"));
            if (!blocks && (isHeroAttack || item.value(isAction ? "TargetingRadius" : "CircleRadius", 0.0) <= 0))
                mistakes.Add(place,
                             std::string("reaches nobody without a range") + (isHeroAttack ? "" : " or a radius"));
        });
}

// Finds steps that do nothing, because their amount is missing.
static void CheckAmounts(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const auto isWritten = [](const json& step, const char* member) {
        const auto value = step.find(member);
        return value != step.end() &&
               (!value->is_object() || value->contains("StaticValue") || value->contains("ValueSource"));
    };
    // Steps in `list` whose `choice` is one of `chosen` need at least one of these members.
    const auto need = [&](const char* list, const char* choice, const Names& chosen,
                          const std::vector<const char*>& members) {
        for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
        {
            const json steps = script->value["StepData"].value(list, json::array());
            for (std::size_t i = 0; i < steps.size(); i++)
                if (chosen.contains(TextOf(steps[i], choice)) &&
                    std::ranges::none_of(members, [&](const char* member) { return isWritten(steps[i], member); }))
                    mistakes.Add(script->place + ".StepData." + list + "[" + std::to_string(i) + "]",
                                 std::string("does nothing without ") + members.front());
        }
    };
    need("DamageSteps", "CalcType", {"", "AttackDamage"}, {"MultValue"});
    need("DamageSteps", "CalcType", {"PercentOfTargetMaxHP", "Custom"}, {"MainValue"});
    need("RestoreSteps", "CalcType", {"", "AttackDamage"}, {"Mult", "UseSkillProfileVarAsMultiplier", "ManaValue"});
    need("RestoreSteps", "CalcType", {"PercentTargetMaxHp"}, {"PercentMaxHp", "ManaValue"});
    need("RestoreSteps", "CalcType", {"Custom"}, {"CustomValue", "ManaValue"});
    need("StatusSteps", "Mode", {"", "Add"}, {"Stacks"});
    need("StatusSteps", "Mode", {"", "Add"}, {"Duration"});
    need("CustomActionSteps", "", {""}, {"ExecutionType"});
    need("ManaSteps", "ManaFunction", {"", "Grant", "Burn"}, {"ManaValue"});
    for (const auto& [key, script] : RowsOf(families, "SkillScripts"))
        ForEachObject(script->value, script->place, [&](const json& step, const std::string& place) {
            const json points = step.value("DeploymentCurrency", json::object());
            if (points.value("StaticValue", 0.0) < 0)
                mistakes.Add(place + ".DeploymentCurrency", "points are only given: expected more than 0");
            for (const char* member : {"CpCost", "SloMoExtentionDuration", "ActionCamExtensionDuration"})
                if (!TextOf(step.value(member, json::object()), "VarName").empty())
                    mistakes.Add(place + "." + member, "is the same for all heroes: expected a number");
        });
}

static void CheckStatusEffects(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, effect] : RowsOf(families, "StatusEffectsData"))
    {
        if (!effect->value.contains("StackingCap") && !effect->value.contains("StackingCapVar"))
            mistakes.Add(effect->place, "does nothing without StackingCap");
        for (const char* list : {"StatValues", "StatValueVars"})
            if (effect->value.value(list, json()).size() < effect->value.value("StatTypes", json()).size())
                mistakes.Add(effect->place + "." + list, "expected one for each of StatTypes");
    }
}

static void CheckProjectiles(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, projectile] : RowsOf(families, "ProjectileData"))
        if (projectile->value.value("GroundSpeed", 0.0) <= 0 && projectile->value.value("FixedLifetime", 0.0) <= 0)
            mistakes.Add(projectile->place, "never arrives without GroundSpeed or FixedLifetime");
}

// Finds names in braces, in the description of a hero's skill, that aren't variables of that hero.
static void CheckDescriptions(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const auto ofHeroes = VariablesOfHeroes(families);
    const RowsByKey texts = RowsOf(families, "StringData");
    static const std::regex variable(R"(\{([a-z_]+)\})");
    for (const auto& [script, heroes] : UsersOfScripts(families))
    {
        const auto text = texts.find(script + "_desc");
        if (text == texts.end()) continue;
        ForEachObject(text->second->value, text->second->place, [&](const json& row, const std::string&) {
            const std::string words = TextOf(row, "Text");
            for (std::sregex_iterator found(words.begin(), words.end(), variable), end; found != end; ++found)
                for (const std::string& hero : heroes)
                    if (const auto own = ofHeroes.find(hero);
                        own == ofHeroes.end() || !own->second.contains((*found)[1]))
                        mistakes.Add(text->second->place,
                                     hero + " has no " + found->str() + " (" + TextOf(row, "Filename") + ")");
        });
    }
}

static void CheckBooks(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    Names found;
    for (const auto& [key, row] : RowsOf(families, "LootTableData"))
        ForEachObject(row->value, "",
                      [&](const json& item, const std::string&) { found.insert(TextOf(item, "HeroKey")); });
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
        if (row->value.value("Summonable", false) && !found.contains(hero))
            mistakes.Add(row->place, "is in no book: \"heroes_rgb_" + std::to_string(row->value.value("NatStar", 0)) +
                                         " +\" in LootTableData adds her");
}

// Finds loot that only ever leads to more loot: opening it would never end.
static void CheckLoot(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey tables = RowsOf(families, "LootTableData");
    Names ending;
    const auto isDrawn = [](const json& entry) {
        return entry.value("Weighting", 0) > 0 || !TextOf(entry, "WeightBonusFormula").empty();
    };
    const auto ends = [&](const json& entry) {
        const std::string next = TextOf(entry, "LootTableKey");
        return isDrawn(entry) && (next.empty() || ending.contains(next.substr(0, next.find(' '))));
    };
    for (std::size_t before = 1; before != ending.size();) // until no more are found
    {
        before = ending.size();
        for (const auto& [key, table] : tables)
            if (std::ranges::none_of(table->value, isDrawn) || std::ranges::any_of(table->value, ends))
                ending.insert(key);
    }
    for (const auto& [key, table] : tables)
        if (!ending.contains(key)) mistakes.Add(table->place, "always leads back to itself");
}

// Finds offers and quests that players could take again and again for nothing.
static void CheckGifts(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, row] : RowsOf(families, "StoreOfferData"))
        ForEachObject(row->value, row->place, [&](const json& offer, const std::string& place) {
            const bool isSoldHere = TextOf(offer, "NftTomeOfferId").empty() &&
                                    TextOf(offer, "NftGlobalTomeOfferId").empty() &&
                                    TextOf(offer, "Aisle") != "marketplace";
            if (isSoldHere && TextOf(offer, "Price").empty() && offer.value("MaxNumPurchases", 0) < 1)
                mistakes.Add(place, "is free without end: needs a Price or MaxNumPurchases");
        });
    for (const auto& [key, quest] : RowsOf(families, "QuestData"))
        if (quest->value.value("Repeatable", 0) > 0 && quest->value.value("ObjectiveValue", 0) < 1)
            mistakes.Add(quest->place, "pays again and again: needs an ObjectiveValue");
}

// Finds times between two points of energy that the game would read as 0: the next point would always be due.
static void CheckEnergy(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, row] : RowsOf(families, "ConstantsData"))
        if (float hours = 0; key.ends_with("energy_regen_time_in_hours") &&
                             (!StandardParser::ParseFloat(TextOf(row->value, "Value"), hours) || hours < 0.001f))
            mistakes.Add(row->place, "expected at least 0.001 hours");
}

// Finds times that the game can't read, and timespans that are never open.
static void CheckTimes(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    static const std::regex date(R"(\d{4}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])(-\d{1,2})?)"),
        weekday(R"((mon|tues|wednes|thurs|fri|satur|sun)day(-\d{1,2})?)", std::regex::icase);
    for (const auto& [key, row] : RowsOf(families, "TimespanData"))
    {
        const std::string begin = TextOf(row->value, "StartDate"), end = TextOf(row->value, "EndDate");
        const bool areDates = (begin.empty() || std::regex_match(begin, date)) && std::regex_match(end, date);
        if (!areDates && !(std::regex_match(begin, weekday) && std::regex_match(end, weekday)))
            mistakes.Add(row->place, "expected two dates, such as 20240105-18, or two days of the week");
        if (areDates && end.substr(0, 8) < begin.substr(0, 8)) mistakes.Add(row->place, "ends before it begins");
    }
    for (const auto& [key, row] : RowsOf(families, "CampaignData"))
        if (TextOf(row->value, "UnlockDuration").find_first_not_of("0123456789: ") != std::string::npos)
            mistakes.Add(row->place + ".UnlockDuration", "expected \"45\", \"2:30\" or \"1:2:30\"");
}

// Finds lists that are shorter than the one to whose entries they belong.
static void CheckPairs(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    static constexpr struct
    {
        const char *family, *list, *values;
    } pairs[] = {{"EquipmentBurns", "BurnCurrency", "BurnCurrencyValues"},
                 {"EquipmentBurns", "FusionCurrency", "FusionCurrencyValues"},
                 {"HeroBurns", "BurnCurrency", "BurnCurrencyValues"},
                 {"HeroPersonalitiesData", "StatTypes", "StatValues"},
                 {"HeroStatsAscensionData", "StatTypes", "StatValues"},
                 {"LevelData", "TimespanLimitedRewards", "TimespanLimitedRewardsTimespanIds"}};
    for (const auto& [family, list, values] : pairs)
        for (const auto& [key, row] : RowsOf(families, family))
            ForEachObject(row->value, row->place, [&](const json& item, const std::string& place) {
                if (item.value(values, json()).size() < item.value(list, json()).size())
                    mistakes.Add(place + "." + values, std::string("expected one for each of ") + list);
            });
}

static void CheckScaling(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey evolutions = RowsOf(families, "HeroEvolutionData");
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
    {
        const auto steps = evolutions.find(std::to_string(row->value.value("NatStar", 0)));
        std::size_t last = 0;
        if (steps != evolutions.end())
            for (const json& step : steps->second->value)
                last = std::max(last, step.value("EvolutionLevel", std::size_t{0}));
        if (row->value.value("HeroScalingIDs", json::array()).size() < last)
            mistakes.Add(row->place + ".HeroScalingIDs",
                         "expected one for each of " + std::to_string(last) + " evolutions");
    }
}

// Finds heroes without a row for a skill rank that they can reach: from then on, no battle would start with them.
static void CheckSkillRanks(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey steps = RowsOf(families, "HeroSkillRankData"), ranks = RowsOf(families, "HeroStatsSkillRankData");
    for (const auto& [hero, row] : RowsOf(families, "HeroData"))
    {
        const auto next = steps.find(std::to_string(row->value.value("NatStar", 0)));
        const auto isReached = [&](int rank) {
            return next != steps.end() && std::ranges::any_of(next->second->value, [&](const json& step) {
                       return step.value("SkillRankLevel", 0) == rank && step.value("MinAscensionLevel", 0) >= 0 &&
                              step.value("MinEvolutionLevel", 0) >= 0;
                   });
        };
        const Row& own = *ranks.at(hero);
        for (int rank = 1; rank == 1 || isReached(rank); rank++)
            if (std::ranges::none_of(own.value, [&](const json& one) { return one.value("SkillRank", 0) == rank; }))
                mistakes.Add(own.place, "has no SkillRank " + std::to_string(rank));
    }
}

// Finds unreadable values. A single one makes the game lose all variables of its hero.
static void CheckHeroVariables(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    const RowsByKey ranges = RowsOf(families, "Ranges"), effects = RowsOf(families, "StatusEffectsData");
    for (const auto& [key, row] : RowsOf(families, "HeroStatsVariablesData"))
        ForEachObject(row->value, row->place, [&](const json& variable, const std::string& place) {
            const std::string type = TextOf(variable, "VarType");
            for (const json& value : variable.value("VarData", json::array()))
            {
                const std::string text = value.is_string() ? value.get<std::string>() : "";
                if (text.empty()) continue; // empty: the same as the previous value
                if (type == "Range" && !ranges.contains(text))
                    mistakes.Add(place + ".VarData", "there is no " + text + " in Ranges");
                else if (type == "StatusEffect" && !effects.contains(text))
                    mistakes.Add(place + ".VarData", "there is no " + text + " in StatusEffectsData");
                else if (type != "Range" && type != "StatusEffect" && type != "String" &&
                         text.find_first_not_of("-.0123456789") != text.npos)
                    mistakes.Add(place + ".VarData", text + " is no number");
            }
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

// --- levels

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
        return row == enemies.end() ||
               std::ranges::any_of(stats.at(TextOf(row->second->value, "EnemyLevelsId"))->value,
                                   [&](const json& one) { return one.value("Level", 0) <= level; });
    };
    std::set<std::string> stranded; // those already reported, since several levels may share a wave
    bool restarts = false;          // whether a wave of the battle does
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
                restarts = false;
                for (const char* script : {"LevelCombatId", "SuddenDeathLevelCombatId"})
                    checkScript(TextOf(battle, script), *level, spawnLevel, *map->second, isMatch);
                if (isMatch && !restarts && TextOf(battle, "SuddenDeathLevelCombatId").empty())
                    mistakes.Add(level->place + ".SuddenDeathLevelCombatId",
                                 "is needed unless a wave restarts: the match might never end");
            });
}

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

// Checks the numbers by which battles identify steps. Only variants for different test groups may share one.
static void CheckSteps(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, script] : RowsOf(families, "LevelCombatControllerData"))
    {
        if (script->value.empty()) mistakes.Add(script->place, "has no steps");
        Names numbers;
        ForEachObject(script->value, script->place, [&](const json& step, const std::string& place) {
            const std::string number = TextOf(step, "StepId");
            if (number.empty() || number.find_first_not_of("-0123456789") != number.npos)
                mistakes.Add(place + ".StepId", "expected a whole number");
            else if (!numbers.insert(number + TextOf(step, "AbTestType")).second)
                mistakes.Add(place + ".StepId", "there is another step " + number);
        });
    }
}

static void CheckConditions(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (const auto& [key, script] : RowsOf(families, "LevelCombatControllerData"))
        ForEachObject(script->value, script->place, [&](const json& step, const std::string& place) {
            const std::string action = TextOf(step, "Action");
            if (action.starts_with("Spawn") && action != "SpawnWave")
                mistakes.Add(place + ".Action", "the script ends here: nobody comes, and no next wave");
            if ((action.empty() || action == "SpawnWave") && TextOf(step, "WaveData").empty())
                mistakes.Add(place + ".WaveData", "is needed");
            if (!TextOf(step, "ConditionType").starts_with("Percent")) return;
            const double percent = step.value("ConditionValue", 0.0);
            if (percent > 100) mistakes.Add(place + ".ConditionValue", "above 100 percent, the next wave never comes");
            if (percent > 0 && action == "Wait")
                mistakes.Add(place + ".ConditionType", "only a wave has enemies to count: the next never comes");
        });
}

// Whether players choose the campaign's levels on a map: they open those of the arena elsewhere.
static bool HasMap(const json& campaign)
{
    return TextOf(campaign, "Category") != "Pvp" &&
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
            });
}

void CheckSense(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes)
{
    if (!mistakes.lines.empty()) return; // mistakes within single rows come first
    CheckVariables(families, mistakes);
    CheckReach(families, mistakes);
    CheckAmounts(families, mistakes);
    CheckStatusEffects(families, mistakes);
    CheckProjectiles(families, mistakes);
    CheckHeroVariables(families, mistakes);
    CheckDescriptions(families, mistakes);
    CheckScaling(families, mistakes);
    CheckSkillRanks(families, mistakes);
    CheckBooks(families, mistakes);
    CheckLoot(families, mistakes);
    CheckGifts(families, mistakes);
    CheckEnergy(families, mistakes);
    CheckTimes(families, mistakes);
    CheckPairs(families, mistakes);
    for (const auto& [key, row] : RowsOf(families, "Maps"))
        for (const json& path : row->value.value("Paths", json::array())) CheckPath({*row}, path, mistakes);
    CheckEnemies(families, mistakes);
    CheckRestarts(families, mistakes);
    CheckWaves(families, mistakes);
    CheckSteps(families, mistakes);
    CheckConditions(families, mistakes);
    CheckPlaces(families, assets, mistakes);
}
