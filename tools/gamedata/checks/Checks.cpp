#include "tools/gamedata/checks/Checks.h"

using nlohmann::json;

RowsByKey RowsOf(const std::vector<FamilyRows>& families, const std::string& name)
{
    RowsByKey rows;
    for (const FamilyRows& family : families)
        if (family.name == name)
            for (const RowList& list : family.lists)
                for (const Row& row : list.rows) rows.emplace(row.key.empty() ? row.place : row.key, &row);
    return rows;
}

std::string TextOf(const json& object, const char* member)
{
    const auto found = object.find(member);
    return found != object.end() && found->is_string() ? found->get<std::string>() : "";
}
