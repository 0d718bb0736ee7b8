#pragma once
// Reads the files of data sets. For the .cpp files beside the schemas, which define a data set for each family:
//
//     #include "KeltoGameDataTypes/schema/heroes_tables.h"
//     #include "KeltoGameDataTypes/runtime/DataSetImpl.h"
//     #include "KeltoGameDataTypes/schema/heroes.families"
//
// A family with its own root table has its data set class in a separate header, which is included first. The class is
// built from the same parts: as in Maps.h if the root is one list of rows by key, as in SkillScripts.h if it has more.
#include "KeltoGameDataTypes/Families.h"
#include <algorithm>
#include <flatbuffers/flatbuffers.h>
#include <stdexcept>

namespace data
{
template <class T>
using TableVector = flatbuffers::Vector<flatbuffers::Offset<T>>;

template <class T>
std::size_t SizeOf(const TableVector<T>* list)
{
    return list ? list->size() : 0;
}

// A table that only holds rows, with a key for each or without keys.
template <class Value, bool HasKeys>
class RowsTable : private flatbuffers::Table
{
  public:
    static constexpr flatbuffers::voffset_t keysField = 4, valuesField = HasKeys ? 6 : 4;

    const TableVector<flatbuffers::String>* Keys() const
    {
        return GetPointer<const TableVector<flatbuffers::String>*>(keysField);
    }

    const TableVector<Value>* Values() const { return GetPointer<const TableVector<Value>*>(valuesField); }

    bool Verify(flatbuffers::Verifier& verifier) const
    {
        return VerifyTableStart(verifier) &&
               (!HasKeys || (VerifyOffset(verifier, keysField) && verifier.VerifyVector(Keys()) &&
                             verifier.VerifyVectorOfStrings(Keys()))) &&
               VerifyOffset(verifier, valuesField) && verifier.VerifyVector(Values()) &&
               verifier.VerifyVectorOfTables(Values()) && (!HasKeys || SizeOf(Keys()) == SizeOf(Values())) &&
               verifier.EndTable();
    }
};

// Checks that the bytes are a file with this root, and returns them. Call this before anything reads them.
template <class Root>
std::string&& Checked(std::string& file)
{
    flatbuffers::Verifier verifier(reinterpret_cast<const std::uint8_t*>(file.data()), file.size(), 64, 100'000'000);
    if (!verifier.VerifyBuffer<Root>(nullptr))
        throw std::runtime_error("The bytes are no file of this family, or of one whose schema has a new member in the "
                                 "middle of a table: older programs read on only if it stands at the end");
    return std::move(file);
}

// How an item is stored in the file.
template <class Row>
struct Stored
{
    using Table = typename Row::TableType;
    static void Read(const Table& table, Row& row) { table.UnPackTo(&row); }
};

template <class Row>
struct Stored<std::vector<Row>>
{
    using Table = RowsTable<typename Row::TableType, false>;

    static void Read(const Table& table, std::vector<Row>& rows)
    {
        rows.resize(SizeOf(table.Values()));
        for (unsigned i = 0; i < rows.size(); i++) table.Values()->Get(i)->UnPackTo(&rows[i]);
    }
};

template <class Item>
template <class Keys, class Values, class IsSound>
ItemsByKey<Item>::ItemsByKey(const Keys* keys, const Values* values, IsSound isSound)
{
    if (SizeOf(keys) != SizeOf(values)) throw std::runtime_error("There is another number of keys than of rows");
    for (unsigned i = 0; i < SizeOf(keys); i++)
    {
        const auto key = keys->Get(i)->string_view();
        const auto* value = values->Get(i);
        if (!isSound(key, *value)) continue;
        _keys.push_back(key);
        _values.push_back(value);
    }
    if (!std::is_sorted(_keys.begin(), _keys.end())) throw std::runtime_error("The keys are not in order");
}

template <class Item>
ItemsByKey<Item>::~ItemsByKey() = default;

template <class Item>
const Item* ItemsByKey<Item>::GetItem(std::string_view id) const
{
    if (const auto known = _items.find(id); known != _items.end()) return known->second.get();
    const auto key = std::lower_bound(_keys.begin(), _keys.end(), id);
    if (key == _keys.end() || *key != id) return nullptr;
    const void* value = _values[static_cast<std::size_t>(key - _keys.begin())];
    auto item = std::make_unique<Item>();
    Stored<Item>::Read(*static_cast<const typename Stored<Item>::Table*>(value), *item);
    return _items.emplace(*key, std::move(item)).first->second.get();
}

template <class Item>
using SetRoot = RowsTable<typename Stored<Item>::Table, true>;

template <class Item>
DataSet<Item>::DataSet(std::string&& file)
    : FileBytes{Checked<SetRoot<Item>>(file)},
      ItemsByKey<Item>(flatbuffers::GetRoot<SetRoot<Item>>(bytes.data())->Keys(),
                       flatbuffers::GetRoot<SetRoot<Item>>(bytes.data())->Values())
{
}

template <class Row>
PlainSet<Row>::PlainSet(std::string&& file)
{
    using Root = typename Stored<std::vector<Row>>::Table;
    Stored<std::vector<Row>>::Read(*flatbuffers::GetRoot<Root>(Checked<Root>(file).data()), _rows);
}

template <class Row>
PlainSet<Row>::~PlainSet() = default;

struct FamilyEntry
{
    explicit FamilyEntry(const Family& family);
};

template <class Set>
std::shared_ptr<void> LoadSet(std::string&& file)
{
    return std::make_shared<Set>(std::move(file));
}
} // namespace data

#define MAKE_FAMILY(Name)                                                                                              \
    const data::Family& FamilyOf(const SO_##Name*)                                                                     \
    {                                                                                                                  \
        static constexpr data::Family family{#Name, &data::LoadSet<SO_##Name>};                                        \
        return family;                                                                                                 \
    }                                                                                                                  \
    static const data::FamilyEntry Entry##Name(FamilyOf(static_cast<const SO_##Name*>(nullptr)));
#define BY_KEY(Name, Item)                                                                                             \
    template class data::ItemsByKey<Item>;                                                                             \
    template class data::DataSet<Item>;                                                                                \
    MAKE_FAMILY(Name)
#define KEYED(Name) BY_KEY(Name, data::Name##T)
#define KEYED_LIST(Name) BY_KEY(Name, std::vector<data::Name##T>)
#define PLAIN(Name)                                                                                                    \
    template class data::PlainSet<data::Name##T>;                                                                      \
    MAKE_FAMILY(Name)
#define OWN_ROOT(Name, Root) MAKE_FAMILY(Name)
