#include "tools/gamedata/Likeness.h"
#include "ZorvikCore/ClosestWord.h"
#include <algorithm>

using nlohmann::json;

static const std::string more = " +", pattern = "pattern ";

static std::vector<std::string> KeysOf(const RowList& list)
{
    std::vector<std::string> keys;
    for (const Row& row : list.rows) keys.push_back(row.key);
    return keys;
}

// --- additions

static bool AreInOneFamily(const std::vector<FamilyRows>& families, const std::string& a, const std::string& b)
{
    return std::ranges::any_of(families, [&](const FamilyRows& family) {
        return std::ranges::any_of(family.lists, [&](const RowList& list) {
            return std::ranges::find(list.rows, a, &Row::key) != list.rows.end() &&
                   std::ranges::find(list.rows, b, &Row::key) != list.rows.end();
        });
    });
}

// An id alone is short for a copy of an entry that is already in the list, with that entry's id replaced by this one.
static json EntryLike(const json& entries, const std::string& id, const std::vector<FamilyRows>& families)
{
    for (json entry : entries)
        for (const auto& [name, member] : entry.items())
            if (entry.is_object() && member.is_string() && AreInOneFamily(families, member, id))
            {
                entry[name] = id;
                return entry;
            }
    return id;
}

static void Add(json& to, const json& from, const Row& row, const Row& addition,
                const std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    if (to.is_array() && from.is_array())
        for (std::size_t i = 0; i < from.size(); i++)
        {
            mistakes.written[row.place + "[" + std::to_string(to.size()) + "]"] =
                addition.place + "[" + std::to_string(i) + "]";
            to.push_back(from[i].is_string() ? EntryLike(to, from[i], families) : from[i]);
        }
    else if (to.is_object() && from.is_object())
        for (const auto& [name, member] : from.items())
        {
            const std::string place = row.place + "." + name;
            mistakes.written.try_emplace(place, place + " (or " + addition.place + ")");
            if (!to.contains(name))
                to[name] = member;
            else if (to[name].is_array() && member.is_array())
                to[name].insert(to[name].end(), member.begin(), member.end());
            else
                mistakes.Add(addition.place + "." + name, "is there already: " + row.place);
        }
    else
        mistakes.Add(addition.place, "expected the same as in " + row.place);
}

void AddAdditions(std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (FamilyRows& family : families)
        for (RowList& list : family.lists)
        {
            const auto isAddition = [](const Row& row) { return row.key.ends_with(more); };
            std::vector<Row> additions;
            std::ranges::copy_if(list.rows, std::back_inserter(additions), isAddition);
            std::erase_if(list.rows, isAddition);
            for (const Row& addition : additions)
            {
                const std::string key = addition.key.substr(0, addition.key.size() - more.size());
                const auto row = std::ranges::find(list.rows, key, &Row::key);
                if (row == list.rows.end())
                    mistakes.Add(addition.place, "there is nothing to add to" + DidYouMean(key, KeysOf(list)));
                else
                    Add(row->value, addition.value, *row, addition, families, mistakes);
            }
        }
}

// --- copies

static void Change(json& value, const json& changes)
{
    for (const auto& [name, member] : changes.items())
    {
        const bool adds = name.ends_with(more);
        json& changed = value[adds ? name.substr(0, name.size() - more.size()) : name];
        if (adds && changed.is_array() && member.is_array())
            changed.insert(changed.end(), member.begin(), member.end());
        else if (changed.is_object() && member.is_object())
            Change(changed, member);
        else
            changed = member;
    }
}

// Fills "{projectile}" with the row's member of that name, in lower case, and removes the member.
static void FillPlaces(Row& row, Mistakes& mistakes)
{
    const json members = row.value;
    for (const auto& [name, filling] : members.items())
    {
        if (name.empty() || std::islower(static_cast<unsigned char>(name[0])) == 0) continue;
        row.value.erase(name);
        const std::string place = "{" + name + "}";
        bool isUsed = false;
        ForEachText(row.value, [&](json& text) {
            const auto words = text.get<std::string>();
            const auto at = words.find(place);
            if (at == words.npos) return;
            isUsed = true;
            if (words == place)
                text = filling;
            else
                text = words.substr(0, at) + (filling.is_string() ? filling.get<std::string>() : filling.dump()) +
                       words.substr(at + place.size());
        });
        if (!isUsed) mistakes.Add(row.place + "." + name, "what it is like has no {" + name + "}");
    }
}

static json Whole(const RowList& list, const Row& row, int depth, Mistakes& mistakes)
{
    if (!row.value.is_object() || !row.value.contains("like")) return row.value;
    const json& name = row.value["like"];
    const std::string like = name.is_string() ? name.get<std::string>() : name.dump();
    auto other = std::ranges::find(list.rows, pattern + like, &Row::key);
    if (other == list.rows.end()) other = std::ranges::find(list.rows, like, &Row::key);
    if (other == list.rows.end() || depth > 8)
    {
        std::vector<std::string> known = KeysOf(list);
        for (std::string& key : known)
            if (key.starts_with(pattern)) key.erase(0, pattern.size());
        mistakes.Add(row.place + ".like",
                     depth > 8 ? "it is like itself" : "there is no " + like + " to be like" + DidYouMean(like, known));
        return json::object();
    }
    json value = Whole(list, *other, depth + 1, mistakes);
    json changes = row.value;
    changes.erase("like");
    if (value.is_array() && !changes.empty())
        mistakes.Add(row.place, "a list is copied as it is");
    else if (!value.is_array())
        Change(value, changes);
    return value;
}

void CopyLikes(std::vector<FamilyRows>& families, Mistakes& mistakes)
{
    for (FamilyRows& family : families)
        for (RowList& list : family.lists)
        {
            std::vector<Row> rows;
            for (const Row& row : list.rows)
            {
                if (row.key.starts_with(pattern)) continue;
                rows.push_back(row);
                const bool isCopy = row.value.is_object() && row.value.contains("like");
                if (!isCopy) continue;
                rows.back().value = Whole(list, row, 0, mistakes);
                if (rows.back().value.is_object()) FillPlaces(rows.back(), mistakes);
            }
            list.rows = std::move(rows);
        }
}
