#include "sample/game_server/Records.h"
#include "ZorvikCore/Logger.h"
#include <nlohmann/json.hpp>

void kept::ForEach(const Json& from, const std::function<void(const std::string&, const Json&)>& visit)
{
    for (const auto& [name, item] : from.items()) visit(name, item);
}

const kept::Json* kept::Member(const Json& from, std::string_view name)
{
    const auto member = from.find(name);
    return member == from.end() ? nullptr : &*member;
}

bool kept::IsNothing(const Json& from)
{
    return from.is_null();
}

namespace
{
struct Kept
{
    const TypeName* type;
    std::vector<std::string_view> fields;
};

std::map<std::string_view, Kept>& AllKept()
{
    static std::map<std::string_view, Kept> all;
    return all;
}
} // namespace

std::string_view Records::Claim(const TypeName& type, std::vector<std::string_view> fields)
{
    if (AllKept().emplace(type.brief, Kept{&type, std::move(fields)}).first->second.type != &type)
        throw std::logic_error("Two features keep a struct of the name " + std::string(type.brief));
    return type.brief;
}

void Records::TellOfUnknownNames(Database& database)
{
    // A row without a field marks a known map; its key is the map's name.
    database.Run("select distinct record, iif(field = '', key, field) from kept", {}, [](const Database::Row& row) {
        const auto kept = AllKept().find(row[0]);
        if (kept != AllKept().end() && std::ranges::count(kept->second.fields, row[1])) return;
        Logger::Error("What players have is kept under a name that nobody knows any more; they go on without it",
                      Owner::Default, {{"struct", std::string(row[0])}, {"field", std::string(row[1])}});
    });
}

void Records::KeepIn(Database& database, int owner, const std::function<void()>& hide)
{
    _database = &database;
    _owner = owner;
    for (const auto& [name, record] : _records) Load(name, *record);
    if (!hide) return;
    hide();
    for (const auto& [name, record] : _records) record->HasBeenRead();
}

void Records::Load(std::string_view name, IRecord& record) const
{
    if (!_database) return;
    record.WillBeRead();
    _database->Run("select field, key, value from kept where owner = ? and record = ? order by field, key",
                   {_owner, name}, [&](const Database::Row& row) {
                       const kept::Json value = kept::Json::parse(row[2], nullptr, false);
                       if (!value.is_discarded()) return record.Read(row[0], std::string(row[1]), value);
                       Logger::Error("A part of a player's data is damaged and left out", Owner::Default,
                                     {{"player", std::to_string(_owner)},
                                      {"part", std::string(name) + "." + std::string(row[0])},
                                      {"entry", std::string(row[1])},
                                      {"text", std::string(row[2])}});
                   });
    record.HasBeenRead();
}

void Records::Write(std::vector<Settle>& changes)
{
    for (const auto& [name, record] : _records)
        record->Write(
            [&](std::string_view field, std::string_view key, const std::optional<std::string>& value) {
                if (!_database) return;
                if (value)
                    _database->Run("insert or replace into kept values(?1, ?2, ?3, ?4, ?5, sum_of(?1, ?2, ?3, ?4, ?5))",
                                   {_owner, name, field, key, *value});
                else
                    _database->Run("delete from kept where owner = ? and record = ? and field = ? and key = ?",
                                   {_owner, name, field, key});
            },
            changes);
}
