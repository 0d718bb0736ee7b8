#pragma once
// Finds mistakes that no single row shows: what the game would read as 0 or as missing, or wait for in vain.
#include "tools/gamedata/Rows.h"

void CheckScripts(const std::vector<FamilyRows>& families, Mistakes& mistakes);  // what heroes and enemies do
void CheckProgress(const std::vector<FamilyRows>& families, Mistakes& mistakes); // what players win, buy and improve
void CheckLevels(const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes);

// --- for the checks

using Names = std::set<std::string>;
using RowsByKey = std::map<std::string, const Row*>;

RowsByKey RowsOf(const std::vector<FamilyRows>& families, const std::string& name);

// Returns a member's text; empty if it has none.
std::string TextOf(const nlohmann::json& object, const char* member);

// Calls a function with each object in a value and the object's place, the outer ones first.
template <class Function>
void ForEachObject(const nlohmann::json& value, const std::string& place, Function&& function)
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
