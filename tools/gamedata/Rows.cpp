#include "tools/gamedata/Rows.h"
#include "ZorvikCore/ClosestWord.h"
#include "tools/gamedata/Likeness.h"
#include "tools/gamedata/Series.h"
#include "tools/gamedata/Shorthand.h"
#include <filesystem>
#include <fstream>

using namespace flatbuffers;
using nlohmann::json;
namespace fs = std::filesystem;

void Mistakes::Add(const std::string& place, const std::string& what)
{
    std::string shown = place;
    for (auto end = place.size(); end != place.npos && end > 0; end = place.find_last_of(".[", end - 1))
        if (const auto found = written.find(place.substr(0, end)); found != written.end())
        {
            shown = found->second + place.substr(end);
            break;
        }
    lines.push_back(shown + ": " + what);
}

void Mistakes::AddMissing(const std::string& place, const std::string& what)
{
    Missing& missing = _missing[what];
    if (missing.places == 0)
    {
        missing.line = lines.size();
        Add(place, what);
    }
    else
    {
        std::string& line = lines[missing.line];
        const std::string before = missing.places == 1 ? "" : " (" + std::to_string(missing.places) + " places)";
        line.replace(line.size() - before.size(), before.size(),
                     " (" + std::to_string(missing.places + 1) + " places)");
    }
    missing.places++;
}

std::string Reason(const json::exception& error)
{
    const std::string text = error.what(); // "[json.exception.type_error.302] type must be number, but is string"
    return text.substr(text.find("] ") + 2);
}

static json ReadJsonFile(const fs::path& path, Mistakes& mistakes)
{
    std::ifstream file(path);
    std::vector<std::set<std::string>> names; // the members read so far, of each object that is open
    const auto watch = [&](int, json::parse_event_t event, json& parsed) {
        if (event == json::parse_event_t::object_start) names.emplace_back();
        if (event == json::parse_event_t::object_end) names.pop_back();
        if (event == json::parse_event_t::key && !names.back().insert(parsed.get<std::string>()).second)
            mistakes.Add(path, "\"" + parsed.get<std::string>() + "\" occurs twice in one object");
        return true;
    };
    try
    {
        return json::parse(file, watch);
    }
    catch (const json::exception& error) // otherwise everything in the file would be reported missing
    {
        throw std::runtime_error(path.string() + ": " + Reason(error));
    }
}

// Returns "HeroData.json" and all JSON files below "HeroData/".
static std::vector<fs::path> JsonFiles(const fs::path& path)
{
    std::vector<fs::path> files;
    if (fs::is_directory(path))
        for (const auto& entry : fs::recursive_directory_iterator(path))
            if (entry.path().extension() == ".json") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    if (const fs::path file = path.string() + ".json"; fs::exists(file)) files.push_back(file);
    return files;
}

static void AddRows(RowList& list, const json& from, const std::string& place, Mistakes& mistakes)
{
    if (from.is_null()) return;
    if (!list.keys && from.is_array())
        for (const auto& value : from)
            list.rows.push_back({"", value, place + ": [" + std::to_string(list.rows.size()) + "]"});
    else if (list.keys && from.is_object())
        for (const auto& [key, value] : from.items())
            list.rows.push_back({key, WithSeries(value, place + ": " + key, mistakes), place + ": " + key});
    else
        mistakes.Add(place, list.keys ? "expected an object of rows by key" : "expected a list of rows");
}

static void AddFile(FamilyRows& family, const json& from, const std::string& place, Mistakes& mistakes)
{
    if (family.lists.empty())
    {
        family.record.place = place;
        if (from.is_object())
            family.record.value.update(from);
        else
            family.record.value = from;
    }
    else if (family.lists.size() == 1)
        AddRows(family.lists[0], from, place, mistakes);
    else
        for (const auto& [name, rows] : from.items())
        {
            const auto list = std::find_if(family.lists.begin(), family.lists.end(),
                                           [&](const RowList& other) { return CodeName(*other.values) == name; });
            if (list == family.lists.end())
                mistakes.Add(place, "there is no " + name + " in " + family.name);
            else
                AddRows(*list, rows, place, mistakes);
        }
}

namespace
{
// Collects the texts: a row for each text in each language. The file name in a row ends with its language.
class Texts
{
  public:
    explicit Texts(Mistakes& mistakes) : _mistakes(mistakes) {}

    void Add(const json& byId, const std::string& language, const fs::path& path)
    {
        _languages.insert(language);
        for (const auto& [id, text] : byId.items())
        {
            const std::string place = path.string() + ": " + id;
            if (!text.is_string()) _mistakes.Add(place, "expected a text");
            const json row{{"Filename", path.stem().string() + "_" + language},
                           {"Id", id},
                           {"Text", text.is_string() ? text : json("")}};
            Row& rows = _rows.emplace(id, Row{id, json::array(), place}).first->second;
            for (const json& other : rows.value)
                if (other["Filename"].get<std::string>().ends_with("_" + language))
                    _mistakes.Add(place, "is there already: " + other["Filename"].get<std::string>());
            rows.value.push_back(row);
        }
    }

    void MoveTo(RowList& list)
    {
        for (auto& [id, row] : _rows)
        {
            for (const std::string& language : _languages)
                if (std::ranges::none_of(row.value, [&](const json& one) {
                        return one["Filename"].get<std::string>().ends_with("_" + language);
                    }))
                    _mistakes.Add(row.place, "is not there in " + language);
            list.rows.push_back(std::move(row));
        }
    }

  private:
    Mistakes& _mistakes;
    std::set<std::string> _languages;
    std::map<std::string, Row> _rows;
};
} // namespace

// Adds a feature's file, which has rows of several families and their texts.
static void AddFeature(std::vector<FamilyRows>& families, Texts& texts, const fs::path& path, Mistakes& mistakes)
{
    const json feature = ReadJsonFile(path, mistakes);
    for (const auto& [name, rows] : feature.items())
    {
        const std::string place = path.string() + ": " + name;
        const auto family = std::ranges::find(families, name, &FamilyRows::name);
        if (name == "texts")
            for (const auto& [language, byId] : rows.items()) texts.Add(byId, language, path);
        else if (family != families.end())
            AddFile(*family, rows, place, mistakes);
        else
        {
            std::vector<std::string> known{"texts"};
            for (const FamilyRows& other : families) known.push_back(other.name);
            mistakes.Add(place, "there is no such family" + DidYouMean(name, known));
        }
    }
}

std::vector<FamilyRows> ReadRows(Schema& schema, const fs::path& folder, Mistakes& mistakes)
{
    std::vector<FamilyRows> families;
    for (const auto& [name, root] : schema.families)
    {
        FamilyRows& family = families.emplace_back(FamilyRows{name, root, {}, {"", json::object(), name}});
        const FieldDef* keys = nullptr;
        for (const FieldDef* field : root->fields.vec)
        {
            if (IsVectorOfTable(field->value.type)) family.lists.push_back({keys, field, {}});
            keys = field->value.type.element == BASE_TYPE_STRING ? field : nullptr;
        }

        for (const auto& path : JsonFiles(folder / name)) AddFile(family, ReadJsonFile(path, mistakes), path, mistakes);
    }
    Texts texts(mistakes);
    for (const auto& path : JsonFiles(folder / "texts"))
        texts.Add(ReadJsonFile(path, mistakes), path.parent_path().filename(), path);
    for (const auto& path : JsonFiles(folder / "features")) AddFeature(families, texts, path, mistakes);
    if (const auto family = std::ranges::find(families, "StringData", &FamilyRows::name); family != families.end())
        texts.MoveTo(family->lists[0]);
    AddAdditions(families, mistakes);
    CopyLikes(families, mistakes);
    AddForEach(families, mistakes);
    for (FamilyRows& family : families)
    {
        WriteInFull(schema, family, mistakes);
        for (RowList& list : family.lists)
        {
            if (!list.keys) continue;
            std::sort(list.rows.begin(), list.rows.end(), [](const Row& a, const Row& b) { return a.key < b.key; });
            for (std::size_t i = 1; i < list.rows.size(); i++)
                if (list.rows[i].key == list.rows[i - 1].key)
                    mistakes.Add(list.rows[i].place, "there is another row with this key: " + list.rows[i - 1].place);
        }
    }
    return families;
}
