#include "tools/gamedata/Schema.h"
#include <filesystem>
#include <flatbuffers/util.h>
#include <fstream>
#include <regex>

using namespace flatbuffers;

static std::vector<std::filesystem::path> FilesOf(const std::string& folder, const char* extension)
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == extension) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

Schema::Schema(const std::string& folder)
{
    std::string text;
    for (const auto& file : FilesOf(folder, ".fbs")) text += "include \"" + file.string() + "\";\n";
    text += "namespace data;\n";

    std::map<std::string, std::string> roots;
    const std::regex familyLine(R"((KEYED|KEYED_LIST|PLAIN|OWN_ROOT)\((\w+)(?:, *(\w+))?\).*)");
    for (const auto& path : FilesOf(folder, ".families"))
    {
        std::ifstream file(path);
        for (std::string line; std::getline(file, line);)
        {
            std::smatch parts;
            if (!std::regex_match(line, parts, familyLine)) continue;
            const std::string kind = parts[1], name = parts[2];
            roots[name] = kind == "OWN_ROOT" ? parts[3].str() : name + "Rows";
            if (kind == "PLAIN") text += "table " + name + "Rows { values:[" + name + "]; }\n";
            if (kind == "KEYED") text += "table " + name + "Rows { keys:[string]; values:[" + name + "]; }\n";
            if (kind == "KEYED_LIST")
                text += "table " + name + "List { values:[" + name + "]; }\n" + "table " + name +
                        "Rows { keys:[string]; values:[" + name + "List]; }\n";
        }
    }

    const char* includes[] = {".", nullptr};
    if (!_parser.Parse(text.c_str(), includes)) throw std::runtime_error(_parser.error_);
    for (StructDef* table : _parser.structs_.vec)
        for (FieldDef* field : table->fields.vec)
            if (const std::string names = Attribute(*field, "names"); !names.empty())
                field->value.type.enum_def = _parser.enums_.Lookup("data." + names);
    for (const auto& [name, root] : roots)
    {
        const StructDef* table = _parser.LookupStruct("data." + root);
        if (!table) throw std::runtime_error("The family " + name + " has no table " + root);
        families.push_back({name, table});
    }
}

const FieldDef* Schema::Member(const StructDef& table, const std::string& name)
{
    auto& members = _members[&table];
    if (members.empty())
        for (const FieldDef* field : table.fields.vec) members[CodeName(*field)] = field;
    const auto found = members.find(name);
    return found == members.end() ? nullptr : found->second;
}

std::string CodeName(const FieldDef& field)
{
    return ConvertCase(field.name, flatbuffers::Case::kUpperCamel);
}

std::string Attribute(const Definition& definition, const char* name)
{
    const Value* value = definition.attributes.Lookup(name);
    return value ? value->constant : "";
}

const FieldDef* OnlyList(const StructDef& table)
{
    const auto& fields = table.fields.vec;
    return fields.size() == 1 && IsVectorOfTable(fields[0]->value.type) ? fields[0] : nullptr;
}
