#pragma once
// The rows of all families as the JSON files have them.
#include "tools/gamedata/Schema.h"
#define JSON_DIAGNOSTICS 1 // error messages name the member
#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

// Collects the mistakes in the data, a line for each, so that one run shows them all.
struct Mistakes
{
    std::vector<std::string> lines;
    std::map<std::string, std::string> written; // where moved parts are written in the files, by their new place

    void Add(const std::string& place, const std::string& what);

    // Adds a mistake that several places may share. It is reported at the first one, with the number of places.
    void AddMissing(const std::string& place, const std::string& what);

  private:
    struct Missing
    {
        std::size_t line = 0;
        int places = 0;
    };
    std::map<std::string, Missing> _missing;
};

using Ids = std::map<std::string, std::set<std::string>>;

struct Row
{
    std::string key;
    nlohmann::json value;
    std::string place; // where it is written: "sample/data/HeroData.json: hero_ember_mage"
};

// A list in a family's root table. `keys` is null if its rows have no keys.
struct RowList
{
    const FieldDef* keys;
    const FieldDef* values;
    std::vector<Row> rows; // sorted by key
};

struct FamilyRows
{
    std::string name;
    const StructDef* root;
    std::vector<RowList> lists;
    Row record; // the root itself, if it has no lists
};

// Calls a function with every text in a value.
template <class Function>
void ForEachText(nlohmann::json& value, Function&& function)
{
    if (value.is_string()) function(value);
    if (value.is_structured())
        for (nlohmann::json& item : value) ForEachText(item, function);
}

std::string Reason(const nlohmann::json::exception& error);

std::vector<FamilyRows> ReadRows(Schema& schema, const std::filesystem::path& folder, Mistakes& mistakes);
