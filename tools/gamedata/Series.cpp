#include "tools/gamedata/Series.h"
#include "ZorvikCore/FormulaCalculator.h"
#include <algorithm>
#include <cmath>
#include <regex>

using nlohmann::json;

static double Calculated(const std::string& formula, const std::string& place, Mistakes& mistakes)
{
    static const std::string atLeast = ", at least ";
    if (const auto at = formula.find(atLeast); at != formula.npos)
        return std::max(Calculated(formula.substr(0, at), place, mistakes),
                        Calculated(formula.substr(at + atLeast.size()), place, mistakes));
    float result = 0;
    const auto noNames = [](const std::string&, float&) { return false; };
    if (!FormulaCalculator::Calculate(formula, result, noNames, false))
        mistakes.AddMissing(place, "can't calculate [" + formula + "]");
    return result;
}

static void Calculate(json& text, const std::string& place, Mistakes& mistakes)
{
    static const std::regex formula(R"(\[(.*?)\])");
    std::string words = text;
    for (std::smatch found; std::regex_search(words, found, formula);)
    {
        const double result = Calculated(found[1], place, mistakes);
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

// Replaces "{key}" with the row's key, "hero_tide_guard", and "{name}" with all but its first word, "tide_guard".
static json WithNames(json value, const std::string& key)
{
    ForEachText(value, [&](json& text) {
        std::string words = std::regex_replace(text.get<std::string>(), std::regex("\\{key\\}"), key);
        text = std::regex_replace(words, std::regex("\\{name\\}"), key.substr(key.find('_') + 1));
    });
    return value;
}

static const std::string each = "each";

// Fills "{NatStar}" with the row's own member of that name.
static void FillFromRow(json& shared, const json& row, const std::string& place, Mistakes& mistakes)
{
    static const std::regex member(R"(\{([A-Z]\w*)\})");
    ForEachText(shared, [&](json& text) {
        auto words = text.get<std::string>();
        bool isFilled = false;
        for (std::smatch found; std::regex_search(words, found, member); isFilled = true)
        {
            const json value = row.value(found[1].str(), json());
            if (!value.is_primitive() || value.is_null()) return;
            words = found.prefix().str() + (value.is_string() ? value.get<std::string>() : value.dump()) +
                    found.suffix().str();
        }
        if (!isFilled) return;
        text = words;
        Calculate(text, place, mistakes);
    });
}

static void AddDefaults(RowList& list, Mistakes& mistakes)
{
    const auto defaults = std::ranges::find(list.rows, each, &Row::key);
    if (defaults == list.rows.end()) return;
    const json members = defaults->value;
    if (!members.is_object()) mistakes.Add(defaults->place, "expected an object");
    list.rows.erase(defaults);
    if (!members.is_object()) return;
    for (Row& row : list.rows)
    {
        if (row.key.starts_with(each + " ")) continue;
        const json shared = WithNames(members, row.key);
        const auto complete = [&](json& item) {
            if (!item.is_object()) return;
            json whole = shared;
            FillFromRow(whole, item, row.place, mistakes);
            whole.update(item);
            item = std::move(whole);
        };
        complete(row.value);
        if (row.value.is_array()) std::ranges::for_each(row.value, complete); // the variants of the row
    }
}

// Returns the keys of a family ("HeroData"), or the values that a member has in its rows ("HeroData.FamilyId").
static std::set<std::string> KeysOf(const std::vector<FamilyRows>& families, const std::string& whose)
{
    const std::string name = whose.substr(0, whose.find('.'));
    const std::string member = name == whose ? "" : whose.substr(name.size() + 1);
    std::set<std::string> keys;
    const auto family = std::ranges::find(families, name, &FamilyRows::name);
    if (family == families.end()) return keys;
    for (const RowList& list : family->lists)
        for (const Row& row : list.rows)
        {
            if (member.empty() && !row.key.starts_with(each + " ")) keys.insert(row.key);
            const auto value = row.value.find(member);
            if (value != row.value.end() && value->is_string()) keys.insert(value->get<std::string>());
        }
    return keys;
}

// Replaces "{each HeroData but hero_tide_dancer}" with the keys of all heroes but this one.
static void AddKeysOfEach(const std::vector<FamilyRows>& families, Row& row, Mistakes& mistakes)
{
    static const std::regex list(R"(\{each ([\w.]+)(?: but ([\w ]+))?\})");
    ForEachText(row.value, [&](json& text) {
        const std::string words = text;
        std::smatch found;
        if (words.starts_with("allowedheroes hero_") &&
            2 * std::ranges::count(words, ' ') > std::ssize(KeysOf(families, "HeroData")))
            mistakes.Add(row.place, "a new hero may not come along: allowedheroes {each HeroData but …} lets her");
        if (words.find("{each ") == words.npos || !std::regex_search(words, found, list)) return;
        std::string keys;
        const std::string others = " " + found[2].str() + " ";
        for (const std::string& key : KeysOf(families, found[1]))
            if (others.find(" " + key + " ") == others.npos) keys += (keys.empty() ? "" : " ") + key;
        if (keys.empty()) mistakes.Add(row.place, "there are no such rows: " + found.str());
        text = found.prefix().str() + keys + found.suffix().str();
    });
}

void AddForEach(std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (FamilyRows& family : families)
        for (RowList& list : family.lists)
        {
            AddDefaults(list, mistakes);
            for (Row& row : list.rows) AddKeysOfEach(families, row, mistakes);
        }
    for (FamilyRows& family : families)
        for (RowList& list : family.lists)
            for (const Row& row : std::vector<Row>(list.rows))
            {
                if (!row.key.starts_with(each + " ")) continue;
                const auto keys = KeysOf(families, row.key.substr(each.size() + 1));
                if (keys.empty()) mistakes.Add(row.place, "there are no such rows");
                std::erase_if(list.rows, [&](const Row& other) { return other.key == row.key; });
                for (const std::string& key : keys)
                    if (std::ranges::find(list.rows, key, &Row::key) == list.rows.end())
                        list.rows.push_back({key, WithNames(row.value, key), row.place + " (" + key + ")"});
            }
}
