#include "tools/gamedata/Series.h"
#include "ZorvikCore/FormulaCalculator.h"
#include <cmath>
#include <regex>

using nlohmann::json;

// Calls a function with every text in a value.
template <class Function>
static void ForEachText(json& value, Function function)
{
    if (value.is_string()) function(value);
    if (value.is_structured())
        for (json& item : value) ForEachText(item, function);
}

static void Calculate(json& text, const std::string& place, Mistakes& mistakes)
{
    static const std::regex formula(R"(\[(.*?)\])");
    std::string words = text;
    for (std::smatch found; std::regex_search(words, found, formula);)
    {
        float result = 0;
        const auto noNames = [](const std::string&, float&) { return false; };
        if (!FormulaCalculator::Calculate(found[1], result, noNames, false))
            mistakes.Add(place, "can't calculate " + found.str());
        const json number = std::round(result * 1e4) / 1e4;
        const json whole = std::llround(result);
        const json& shown = number == whole ? whole : number;
        if (found.str() == words)
        {
            text = shown;
            return;
        }
        words = found.prefix().str() + shown.dump() + found.suffix().str();
    }
    text = words;
}

static void AddSeries(json& rows, const json& row, bool isPart, const std::string& place, Mistakes& mistakes)
{
    static const std::regex series(R"((\d+) to (\d+))");
    for (const auto& [name, value] : row.items())
    {
        std::smatch ends;
        const std::string text = value.is_string() ? value.get<std::string>() : "";
        if (!std::regex_match(text, ends, series)) continue;
        for (int number = std::stoi(ends[1]); number <= std::stoi(ends[2]); number++)
        {
            json next = row;
            next[name] = number;
            ForEachText(next, [&](json& member) {
                member = std::regex_replace(member.get<std::string>(), std::regex("\\{" + name + "\\}"),
                                            std::to_string(number));
            });
            AddSeries(rows, next, true, place, mistakes);
        }
        return;
    }
    rows.push_back(row);
    if (isPart) ForEachText(rows.back(), [&](json& text) { Calculate(text, place, mistakes); });
}

json WithSeries(const json& rows, const std::string& place, Mistakes& mistakes)
{
    if (!rows.is_array()) return rows;
    json all = json::array();
    for (const json& row : rows) AddSeries(all, row, false, place, mistakes);
    return all;
}
