#include "tools/gamedata/checks/Checks.h"
#include <algorithm>
#include <regex>

using nlohmann::json;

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

void CheckScripts(const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    CheckVariables(families, mistakes);
    CheckReach(families, mistakes);
    CheckAmounts(families, mistakes);
    CheckStatusEffects(families, mistakes);
    CheckProjectiles(families, mistakes);
    CheckHeroVariables(families, mistakes);
    CheckDescriptions(families, mistakes);
}
