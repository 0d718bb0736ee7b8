#pragma once
// The data of a player or of the platform: plain structs, one or more for each feature, stored in the database
// without any code for it:
//
//     struct Letters { std::vector<MessagesInfoT> all; int unread = 0; };
//
//     Records records;
//     records.Of<Letters>().unread = 3;                  // for a new player
//     records.KeepIn(database, 12);                      // restores those of a known player
//
// After each request, the changes are written, and then either kept or rolled back:
//
//     std::vector<Records::Settle> changes;
//     records.Write(changes);
//     for (const auto& settle : changes) settle(isWritten);
//
// Structs hold numbers, texts, times, enumerations, messages, other such structs, and lists, sets and maps of them.
// Fields are found by name: a new field starts as for a new player. Renaming or removing a struct or a field takes a
// line in Database.cpp; otherwise the log complains. Each entry of a map is written separately. The names of structs
// are global to the server, so two features can't share one.
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Text.h"
#include "sample/game_server/Database.h"
#include "sample/game_server/Fields.h"
#include <array>

namespace kept
{
using Json = nlohmann::json;

template <class T>
concept Perhaps = requires(T value) { value.reset(), *value; };
template <class T>
concept Keyed = requires { typename T::key_compare; }; // maps and sets with texts as keys
template <class T>
concept Map = Keyed<T> && requires { typename T::mapped_type; };
template <class T>
concept List = !std::is_same_v<T, std::string> && requires(T value) { value.push_back(value.front()); };
template <class T>
concept Leaf = TypeOf<T>().kind != ValueKind::Other || valuetype::HasOwnText<T>;

template <class T>
bool AreSame(const T& a, const T& b)
{
    if constexpr (Perhaps<T>)
        return a && b ? AreSame(*a, *b) : !a == !b;
    else if constexpr (Keyed<T> || List<T>)
        return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](auto& x, auto& y) { return AreSame(x, y); });
    else if constexpr (requires { a.first; })
        return a.first == b.first && AreSame(a.second, b.second);
    else if constexpr (std::equality_comparable<T>)
        return a == b;
    else
    {
        bool areSame = true;
        fields::ForEach<T>([&](auto field) { areSame = areSame && AreSame(field.Of(a), field.Of(b)); });
        return areSame;
    }
}

template <class T>
void Write(const T& value, std::string& text)
{
    const auto list = [&](char begin, const auto& items, char end, auto write) {
        text += begin;
        for (const auto& item : items)
        {
            if (text.back() != begin) text += ',';
            write(item);
        }
        text += end;
    };
    if constexpr (Perhaps<T>)
        value ? Write(*value, text) : void(text += "null");
    else if constexpr (std::is_same_v<T, Text>)
        value ? Write(value.Str(), text) : void(text += "null");
    else if constexpr (std::is_enum_v<T>)
        Write(static_cast<std::int64_t>(value), text);
    else if constexpr (Map<T>)
        list('{', value, '}', [&](const auto& entry) {
            Write(entry.first, text);
            Write(entry.second, text += ':');
        });
    else if constexpr (Keyed<T> || List<T>)
        list('[', value, ']', [&](const auto& item) { Write(item, text); });
    else if constexpr (Leaf<T>)
        text += WriteJson(value);
    else
    {
        fields::ForEach<T>([&](auto field) {
            ((text += field.index ? ",\"" : "{\"") += field.name) += "\":";
            Write(field.Of(value), text);
        });
        text += '}';
    }
}

// Visits each item of a list, or each member of an object with its name.
void ForEach(const Json& from, const std::function<void(const std::string& name, const Json& item)>& visit);
const Json* Member(const Json& from, std::string_view name); // null if there is none
bool IsNothing(const Json& from);

template <class T>
void Read(const Json& from, T& value)
{
    if constexpr (Perhaps<T>)
    {
        value = T();
        if (IsNothing(from)) return;
        std::remove_cvref_t<decltype(*value)> inner;
        Read(from, inner);
        if constexpr (requires { value.emplace(); })
            value = std::move(inner);
        else
            value = std::make_shared<decltype(inner)>(std::move(inner));
    }
    else if constexpr (std::is_same_v<T, Text>)
    {
        std::optional<std::string> text;
        Read(from, text);
        value = text ? Text(std::move(*text)) : Text();
    }
    else if constexpr (std::is_enum_v<T>)
    {
        auto number = static_cast<std::int64_t>(value);
        Read(from, number);
        value = static_cast<T>(number);
    }
    else if constexpr (Keyed<T> || List<T>)
    {
        value.clear();
        ForEach(from, [&](const std::string& name, const Json& item) {
            if constexpr (Map<T>)
                Read(item, value[name]);
            else
            {
                typename T::value_type one{};
                Read(item, one);
                value.insert(value.end(), std::move(one));
            }
        });
    }
    else if constexpr (Leaf<T>)
        JsonReader().Read(TypeOf<T>(), &value, from);
    else
        fields::ForEach<T>([&](auto field) {
            if (const Json* member = Member(from, field.name)) Read(*member, field.Of(value));
        });
}

// Shared values, which records can't hold: changes made by another owner would go unnoticed.
template <class T>
concept Shared = requires(T value) { value.use_count(); } || requires(T value) { value.begin()->use_count(); };

// Copies one entry of a map.
template <class T>
void Copy(const T& from, const std::string& key, T& to)
{
    const auto entry = from.find(key);
    if (entry == from.end())
        to.erase(key);
    else if constexpr (Map<T>)
        to.insert_or_assign(key, entry->second);
    else
        to.insert(key);
}
} // namespace kept

class Records
{
  public:
    // Called with whether the change was committed; if not, the field is as before.
    using Settle = std::function<void(bool holds)>;

    template <class T>
    T& Of() // created on first use
    {
        auto& record = _records[nameFor<T>];
        if (!record)
        {
            record = std::make_unique<Own<T>>();
            Load(nameFor<T>, *record);
        }
        return static_cast<Own<T>&>(*record).value;
    }

    // Adds a record that the caller owns, and that has to outlive this object.
    template <class T>
    void Add(T& value)
    {
        _records[nameFor<T>] = std::make_unique<Record<T>>(value);
    }

    // Reads the owner's records. Call it again when another program has written. What `hide` erases after reading stays
    // in the database.
    void KeepIn(Database& database, int owner, const std::function<void()>& hide = {});
    void Write(std::vector<Settle>& changes);

    // Logs names in the database that no struct has: a renamed field would silently start over.
    static void TellOfUnknownNames(Database& database);

  private:
    // Writes one entry of a field, or a whole field. Without a value, erases it.
    using Put = std::function<void(std::string_view field, std::string_view key, std::optional<std::string> value)>;

    struct IRecord
    {
        virtual ~IRecord() = default;
        virtual void WillBeRead() = 0;
        virtual void Read(std::string_view field, const std::string& key, const kept::Json& value) = 0;
        virtual void HasBeenRead() = 0;
        virtual void Write(const Put& put, std::vector<Settle>& changes) = 0;
    };

    template <class T>
    struct Record : IRecord
    {
        T& now;
        T before = {};
        std::array<bool, fields::Count<T>()> isKnown{}; // which fields the database has

        explicit Record(T& value) : now(value) {}

        void WillBeRead() override { isKnown = {}; }

        // The database also has a row for each map itself, since a map may be empty.
        void Read(std::string_view name, const std::string& key, const kept::Json& value) override
        {
            fields::ForEach<T>([&](auto field) {
                auto& present = field.Of(now);
                using Type = std::remove_reference_t<decltype(present)>;
                const bool isIt = name == field.name;
                if (!isIt && !(kept::Keyed<Type> && name.empty() && key == field.name)) return;
                const bool isFirst = !std::exchange(isKnown[field.index], true);
                if constexpr (kept::Keyed<Type>)
                {
                    if (isFirst) present.clear();
                    if (!isIt) return;
                    if constexpr (kept::Map<Type>)
                        kept::Read(value, present[key]);
                    else
                        present.insert(key);
                }
                else
                    kept::Read(value, present);
            });
        }

        void HasBeenRead() override { before = now; }

        void Write(const Put& put, std::vector<Settle>& changes) override
        {
            fields::ForEach<T>([&](auto field) {
                auto &present = field.Of(now), &past = field.Of(before);
                using Type = std::remove_reference_t<decltype(present)>;
                static_assert(!kept::Shared<Type>);
                bool& isOld = isKnown[field.index];
                if constexpr (kept::Keyed<Type>)
                    WriteEntries(field.name, present, past, isOld, put, changes);
                else if (!isOld || !kept::AreSame(present, past))
                {
                    std::string text;
                    kept::Write(present, text);
                    put(field.name, "", std::move(text));
                    changes.push_back([&](bool holds) {
                        holds ? past = present : present = past;
                        isOld |= holds;
                    });
                }
            });
        }

        template <class Entries>
        static void WriteEntries(std::string_view name, Entries& present, Entries& past, bool& isOld, const Put& put,
                                 std::vector<Settle>& changes)
        {
            const auto keyOf = [](const auto& entry) -> const std::string& {
                if constexpr (kept::Map<Entries>)
                    return entry->first;
                else
                    return *entry;
            };
            for (auto a = present.begin(), b = past.begin(); a != present.end() || b != past.end();)
            {
                const bool isNew = b == past.end() || (a != present.end() && keyOf(a) < keyOf(b));
                const bool isGone = !isNew && (a == present.end() || keyOf(b) < keyOf(a));
                if (!isOld || isNew || isGone || !kept::AreSame(*a, *b))
                {
                    std::optional<std::string> text;
                    if constexpr (kept::Map<Entries>)
                    {
                        if (!isGone) kept::Write(a->second, text.emplace());
                    }
                    else if (!isGone)
                        text = "true";
                    const std::string& key = keyOf(isGone ? b : a);
                    put(name, key, std::move(text));
                    changes.push_back([&present, &past, key](bool holds) {
                        holds ? kept::Copy(present, key, past) : kept::Copy(past, key, present);
                    });
                }
                if (!isGone) ++a;
                if (!isNew) ++b;
            }
            if (isOld) return;
            put("", name, "true");
            changes.push_back([&isOld](bool holds) { isOld = holds; });
        }
    };

    template <class T>
    struct Own : Record<T>
    {
        T value = {};
        Own() : Record<T>(value) {}
    };

    template <class T>
    static std::vector<std::string_view> FieldsOf()
    {
        std::vector<std::string_view> names;
        fields::ForEach<T>([&](auto field) { names.push_back(field.name); });
        return names;
    }

    // Ends the program at startup if another struct has the same name.
    static std::string_view Claim(const TypeName& type, std::vector<std::string_view> fields);
    template <class T>
    static inline const std::string_view nameFor = Claim(NameOf<T>(), FieldsOf<T>());

    void Load(std::string_view name, IRecord& record) const;

    std::map<std::string_view, std::unique_ptr<IRecord>> _records;
    Database* _database = nullptr;
    std::int64_t _owner = 0;
};
