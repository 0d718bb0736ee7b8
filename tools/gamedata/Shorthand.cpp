#include "tools/gamedata/Shorthand.h"
#include "ZorvikCore/ClosestWord.h"

using namespace flatbuffers;
using nlohmann::json;

// Calls a function with x, y and the character for each tile of a picture, row by row from the south.
template <class Function>
static void ForEachTile(const json& picture, Function function)
{
    for (std::size_t y = 0; y < picture.size(); y++)
    {
        const auto line = picture[picture.size() - 1 - y].get<std::string>();
        for (std::size_t x = 0; x < line.size(); x++) function(static_cast<int>(x), static_cast<int>(y), line[x]);
    }
}

static void DrawRange(Row& row, Mistakes& mistakes)
{
    const json picture = row.value;
    int heroX = -1, heroY = -1;
    ForEachTile(picture, [&](int x, int y, char sign) {
        if (sign == 'H' || sign == 'h') heroX = x, heroY = y;
    });
    if (heroX < 0) mistakes.Add(row.place, "has no hero");
    row.value = {{"Id", row.key}, {"DeltaCoords", json::array()}};
    ForEachTile(picture, [&](int x, int y, char sign) {
        if (sign == '#' || sign == 'H') row.value["DeltaCoords"].push_back({{"X", x - heroX}, {"Y", y - heroY}});
    });
}

static void DrawMap(Row& row, Mistakes& mistakes)
{
    json signs = {{".", {{"PlacementType", "LOW"}}},
                  {"^", {{"PlacementType", "HIGH"}}},
                  {"~", {{"PlacementType", "NOPLACEMENT"}}},
                  {"#", {{"PlacementType", "NOPLACEMENTHIGH"}}}};
    signs.update(row.value.value("Signs", json::object()));
    row.value.erase("Signs");

    const json picture = row.value["Tiles"];
    const std::size_t width = picture.at(0).get<std::string>().size();
    json tiles = json::array();
    ForEachTile(picture, [&](int, int, char sign) {
        const std::string name(1, sign);
        if (!signs.contains(name)) mistakes.Add(row.place, "there is no sign " + name);
        tiles.push_back(signs.value(name, json::object()));
    });
    if (tiles.size() != width * picture.size()) mistakes.Add(row.place, "the rows of tiles are of different length");
    row.value.update({{"Width", width}, {"Height", picture.size()}, {"Tiles", tiles}});
}

// Expands a number, a text or null where a script needs a table. "$name" is a variable of the hero.
static json InFull(const std::string& table, const json& value)
{
    const std::string text = value.is_string() ? value.get<std::string>() : "";
    const bool ofHero = text.starts_with('$');
    const std::string name = text.substr(ofHero);
    if (table == "FloatValue" && value.is_number()) return {{"StaticValue", value}};
    if (table == "FloatValue" && value.is_string())
        return {{"ValueSource", ofHero ? "SkillProfileVariable" : "LocalVariable"}, {"VarName", name}};
    if (table == "FloatAttr" && ofHero) return {{"AttrType", "SkillProfileVariable"}, {"VarName", name}};
    if (table == "FloatAttr" && !value.is_object())
        return {{"StaticValues", json::array({value.is_null() ? json(0) : value})}};
    if (table == "StatusEffect" && value.is_string())
        return {{"SourceType", ofHero ? "HeroProgressionVariable" : "Static"}, {"Id", name}};
    if (table == "RangeSource" && value.is_string())
        return {{"Source", ofHero ? "HeroProgressionVariable" : "Static"}, {"Id", name}};
    json members = json::object();
    if (table == "TargetFilter") // without a filter, everybody is a target
        members = {{"UnitTypeTargeting", "Both"},
                   {"HeroRoleTargeting", "Everything"},
                   {"UnitElementTargeting", "Everything"},
                   {"AirGroundTargeting", "GroundAndAir"},
                   {"HighLowTargeting", "LowAndHigh"},
                   {"MaxTargets", -1},
                   {"RespectInvis", true}};
    if (!value.is_null() && !value.is_object()) return value; // a mistake, which the Writer reports
    if (value.is_object()) members.update(value);
    return members;
}

// Members that only have an effect with a companion, and the value that this companion must have.
static const struct
{
    const char *member, *companion;
    json value;
} companions[] = {
    {"TargetingGrid", "TargetingShape", "Grid"},
    {"GridShape", "TargetingShape", "Grid"},
    {"GridShapeId", "TargetingShape", "Grid"},
    {"ArcDegrees", "TargetingShape", "Pie"},
    {"BoolVal", "Mode", "Bool"},
    {"EntityA", "Mode", "Entity"},
    {"EntityState", "ValueSource", "EntityState"},
    {"EntityBoolState", "ValueSource", "EntityState"},
    {"SkillBoolState", "ValueSource", "SkillState"},
    {"RandomMax", "ValueSource", "Random"},
    {"EntityForDistanceCalc", "ValueSource", "Distance"},
    {"EntityToSet", "VarType", "Entity"},
    {"EntityToTarget", "OverrideTargeting", true},
    {"CritProjDefId", "UseDiffProjForCrit", true},
    {"AdvLogicAddress", "UseAdvLogic", true},
    {"HeroVarName", "UseSkillProfileVarAsMultiplier", true},
    {"ManaCostVarName", "UseSkillProfileVarForMana", true},
};

// Adds the members that were left out: companions, and nested records, since a script must have all of them.
static void Complete(json& value, const StructDef& table)
{
    value = InFull(table.name, value);
    if (!value.is_object()) return;
    for (const auto& [member, companion, companionValue] : companions)
        if (value.contains(member)) value.emplace(companion, companionValue);
    if (value.contains("TargetsReqToCast")) value.emplace("MaxCastTargets", value["TargetsReqToCast"]);
    for (const FieldDef* field : table.fields.vec)
    {
        const Type& type = field->value.type;
        const std::string name = CodeName(*field);
        if (type.base_type == BASE_TYPE_STRUCT) Complete(value[name], *type.struct_def);
        if (IsVectorOfTable(type) && value.contains(name))
            for (json& item : value[name]) Complete(item, *type.struct_def);
    }
}

// Sorts a script's steps, which are written as a tree, into a list for each kind.
class StepLists
{
  public:
    StepLists(const StructDef& table, const std::string& place, Mistakes& mistakes)
        : _table(table), _place(place), _mistakes(mistakes)
    {
    }

    // Adds steps that run one after another. Returns the names by which their parent lists them.
    json Add(const json& steps, const std::string& event, const std::string& list, bool isRoot, int group = 0)
    {
        json names = json::array();
        for (const json& step : steps)
        {
            const std::string place = list + "[" + std::to_string(names.size()) + "]";
            std::string kind;
            for (const auto& [name, members] : step.items())
                if (name != "Then" && name != "Else") kind = name;
            const auto index = AddRow(kind, step, place);
            if (!index) continue;
            if (event == "OnCast" && step[kind].dump().find("\"CastTargetEntity\"") != std::string::npos)
                _mistakes.Add(place + "." + kind, "OnCast knows no CastTargetEntity: use OnCastPerCastTarget");
            if (step.size() > 1 && kind != "AcquireTargetsThenDo" && kind != "IfThenDo")
                _mistakes.Add(place, kind + " runs no other steps");
            const json name = {{"StepType", kind}, {"IndexInArray", *index}};
            const std::size_t node = lists["StepNodes"].size();
            _mistakes.written[_place + ".StepData.StepNodes[" + std::to_string(node) + "]"] = list;
            lists["StepNodes"].push_back(name);
            json children = Add(step.value("Then", json::array()), event, place + ".Then", false);
            for (const json& child : Add(step.value("Else", json::array()), event, place + ".Else", false, 1))
                children.push_back(child);
            lists["StepNodes"][node].update({{"IsRoot", isRoot},
                                             {"ContainingEvent", event},
                                             {"SiblingGroupId", group},
                                             {"SiblingPosition", names.size()},
                                             {"Children", children}});
            names.push_back(name);
        }
        return names;
    }

    json lists = json::object();

  private:
    std::optional<std::size_t> AddRow(const std::string& kind, const json& step, const std::string& place)
    {
        std::vector<std::string> known;
        for (const FieldDef* field : _table.fields.vec)
        {
            known.push_back(Attribute(*field, "step"));
            if (!kind.empty() && known.back() == kind)
            {
                json& rows = lists[CodeName(*field)];
                rows.push_back(step[kind]);
                const std::size_t index = rows.size() - 1;
                _mistakes.written[_place + ".StepData." + CodeName(*field) + "[" + std::to_string(index) + "]"] =
                    place + "." + kind;
                return index;
            }
        }
        _mistakes.Add(place,
                      kind.empty() ? "expected a step" : "there is no kind of step " + kind + DidYouMean(kind, known));
        return std::nullopt;
    }

    const StructDef& _table;
    std::string _place;
    Mistakes& _mistakes;
};

static void WriteScript(Row& row, const StructDef& table, const StructDef& stepTable, Mistakes& mistakes)
{
    StepLists steps(stepTable, row.place, mistakes);
    const json events = row.value.value("Steps", json::object());
    const bool isPassive = table.name == "PassiveSkillScript";
    static const std::set<std::string> ofActions{"OnCastPerCastTarget", "OnCast", "OnEnd"},
        ofPassives{"OnOwnerAttacked", "OnOwnerAbilityCast", "OnPassiveInterval"};
    for (const auto& [event, roots] : events.items())
    {
        const std::string place = row.place + ".Steps." + event;
        if ((isPassive ? ofActions : ofPassives).contains(event))
            mistakes.Add(place, isPassive ? "comes only to actions" : "comes only to passive scripts");
        else if (event == "OnPassiveInterval" && !row.value.contains("Interval"))
            mistakes.Add(place, "never comes without an Interval");
        else if (event == "OnCastPerCastTarget" && !row.value["TargetingData"].contains("TargetsReqToCast"))
            mistakes.Add(place, "never comes without TargetsReqToCast");
        steps.Add(roots, event, place, true);
    }
    row.value.erase("Steps");
    row.value["StepData"] = steps.lists;

    const bool isAbility = row.value.value("ActionType", "") == "Ability";
    json core = {{"UniqueId", row.key},
                 {"NameVar", row.key},
                 {"DescVar", row.key + "_desc"},
                 {"SkillProfile", isPassive   ? "HeroPassive"
                                  : isAbility ? "HeroAbility"
                                              : "HeroAutoAttack"}};
    core.update(row.value.value("CoreData", json::object()));
    if (core["SkillProfile"] == "HeroPassive" || core["SkillProfile"] == "HeroAbility")
        core.emplace("IconAddress", "icon-" + row.key);
    row.value["CoreData"] = core;
    if (row.value.contains("ManaConfig")) row.value.emplace("UsesMana", true);
    Complete(row.value, table);
}

// Expands enemies that come one after another: "Count" of them, with "Every" seconds in between. Without a "BountyMax"
// each pays its "BountyMin".
static void LineUp(Row& row)
{
    json enemies = json::array();
    for (json enemy : row.value)
    {
        const double start = enemy.value("SpawnTime", 0.0), every = enemy.value("Every", 0.0);
        const int count = enemy.value("Count", 1);
        enemy.erase("Count");
        enemy.erase("Every");
        enemy.emplace("BountyMax", enemy.value("BountyMin", 0));
        for (int i = 0; i < count; i++)
        {
            enemy["SpawnTime"] = start + i * every;
            enemies.push_back(enemy);
        }
    }
    row.value = enemies;
}

// Adds what may be left out: the list around the only row of a key, and members that repeat the key.
static void AddKey(Row& row, const StructDef& table, Mistakes& mistakes)
{
    const auto add = [&](json& item, const std::string& member) {
        if (*item.emplace(member, row.key).first != row.key)
            mistakes.Add(row.place + "." + member, "expected " + row.key + ", or nothing");
    };
    const FieldDef* list = OnlyList(table);
    if (list && row.value.is_object()) row.value = json::array({row.value});
    for (const FieldDef* member : (list ? *list->value.type.struct_def : table).fields.vec)
    {
        if (!member->attributes.Lookup("own_key")) continue;
        if (list)
            for (json& item : row.value) add(item, CodeName(*member));
        else
            add(row.value, CodeName(*member));
    }
}

static void WriteRow(Schema& schema, const std::string& family, const StructDef& table, Row& row, Mistakes& mistakes)
{
    try
    {
        AddKey(row, table, mistakes);
        if (family == "EnemyWaveData") LineUp(row);
        if (family == "Ranges") DrawRange(row, mistakes);
        if (family == "Maps") DrawMap(row, mistakes);
        if (family == "SkillScripts")
            WriteScript(row, table, *schema.Member(table, "StepData")->value.type.struct_def, mistakes);
    }
    catch (const json::exception& error)
    {
        mistakes.Add(row.place, Reason(error));
        row.value = json::object(); // avoids further complaints about it
    }
}

void WriteInFull(Schema& schema, FamilyRows& family, Mistakes& mistakes)
{
    for (RowList& list : family.lists)
        for (Row& row : list.rows) WriteRow(schema, family.name, *list.values->value.type.struct_def, row, mistakes);
}
