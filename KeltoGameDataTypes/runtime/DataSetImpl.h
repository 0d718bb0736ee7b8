#pragma once
// How data sets read their files; for the .cpp files beside the schemas, which make a data set of each family:
//
//     #include "KeltoGameDataTypes/schema/heroes_generated.h"
//     #include "KeltoGameDataTypes/runtime/DataSetImpl.h"
//     #include "KeltoGameDataTypes/schema/heroes.families"
#include "KeltoGameDataTypes/runtime/DataSet.h"
#include <flatbuffers/flatbuffers.h>
#include <stdexcept>

namespace data
{
template <class T>
using TableVector = flatbuffers::Vector<flatbuffers::Offset<T>>;

constexpr flatbuffers::voffset_t firstField = 4, secondField = 6;

// The root of a file, or one list in it: keys perhaps, and values.
template <class Value, bool HasKeys>
class RootTable : private flatbuffers::Table
{
  public:
    static constexpr auto valuesField = HasKeys ? secondField : firstField;

    const TableVector<flatbuffers::String>* Keys() const
    {
        return GetPointer<const TableVector<flatbuffers::String>*>(firstField);
    }

    const TableVector<Value>* Values() const { return GetPointer<const TableVector<Value>*>(valuesField); }

    std::size_t Count() const { return Values() ? Values()->size() : 0; }

    bool Verify(flatbuffers::Verifier& verifier) const
    {
        if (!VerifyTableStart(verifier) || !VerifyOffset(verifier, valuesField) || !verifier.VerifyVector(Values()) ||
            !verifier.VerifyVectorOfTables(Values()))
            return false;
        if constexpr (HasKeys)
        {
            if (!VerifyOffset(verifier, firstField) || !verifier.VerifyVector(Keys()) ||
                !verifier.VerifyVectorOfStrings(Keys()) || (Keys() ? Keys()->size() : 0) != Count())
                return false;
        }
        return verifier.EndTable();
    }
};

// Checked before anything reads it.
template <class Root>
const Root* CheckedRoot(const std::string& bytes)
{
    const auto* start = reinterpret_cast<const std::uint8_t*>(bytes.data());
    flatbuffers::Verifier verifier(start, bytes.size(), 64, 100'000'000);
    if (!verifier.VerifyBuffer<Root>(nullptr)) throw std::runtime_error("The bytes are no file of this family");
    return flatbuffers::GetRoot<Root>(start);
}

inline std::vector<std::string_view> KeysOf(const TableVector<flatbuffers::String>* stored)
{
    std::vector<std::string_view> keys;
    if (!stored) return keys;
    keys.reserve(stored->size());
    for (const auto* key : *stored) keys.push_back(key->string_view());
    return keys;
}

template <class Row>
KeyedSet<Row>::KeyedSet(std::string bytes) : FamilyFile(std::move(bytes))
{
    _keys = KeysOf(CheckedRoot<RootTable<typename Row::TableType, true>>(_bytes)->Keys());
}

template <class Row>
KeyedSet<Row>::~KeyedSet() = default;

template <class Row>
const Row* KeyedSet<Row>::GetItem(std::string_view id) const
{
    if (const auto known = _rows.find(id); known != _rows.end()) return known->second.get();
    const int index = Find(id);
    if (index < 0) return nullptr;
    const auto* root = flatbuffers::GetRoot<RootTable<typename Row::TableType, true>>(_bytes.data());
    auto row = std::make_unique<Row>();
    root->Values()->Get(static_cast<unsigned>(index))->UnPackTo(row.get());
    return _rows.emplace(_keys[static_cast<std::size_t>(index)], std::move(row)).first->second.get();
}

template <class Row>
std::vector<Row> UnpackRows(const TableVector<typename Row::TableType>* stored)
{
    std::vector<Row> rows(stored ? stored->size() : 0);
    for (unsigned i = 0; i < rows.size(); i++) stored->Get(i)->UnPackTo(&rows[i]);
    return rows;
}

template <class Row>
KeyedListSet<Row>::KeyedListSet(std::string bytes) : FamilyFile(std::move(bytes))
{
    _keys = KeysOf(CheckedRoot<RootTable<RootTable<typename Row::TableType, false>, true>>(_bytes)->Keys());
}

template <class Row>
KeyedListSet<Row>::~KeyedListSet() = default;

template <class Row>
const std::vector<Row>* KeyedListSet<Row>::GetItem(std::string_view id) const
{
    if (const auto known = _rows.find(id); known != _rows.end()) return &known->second;
    const int index = Find(id);
    if (index < 0) return nullptr;
    const auto* root = flatbuffers::GetRoot<RootTable<RootTable<typename Row::TableType, false>, true>>(_bytes.data());
    auto rows = UnpackRows<Row>(root->Values()->Get(static_cast<unsigned>(index))->Values());
    return &_rows.emplace(_keys[static_cast<std::size_t>(index)], std::move(rows)).first->second;
}

template <class Row>
PlainSet<Row>::PlainSet(std::string bytes) : FamilyFile(std::move(bytes))
{
    _rows = UnpackRows<Row>(CheckedRoot<RootTable<typename Row::TableType, false>>(_bytes)->Values());
}

template <class Row>
PlainSet<Row>::~PlainSet() = default;

struct FamilyEntry
{
    explicit FamilyEntry(Family family);

    template <class Set>
    static std::shared_ptr<void> Load(std::string bytes)
    {
        return std::make_shared<Set>(std::move(bytes));
    }
};
} // namespace data

#define MAKE_FAMILY(Name, Set, Kind)                                                                                   \
    template class data::Set<data::Name##T>;                                                                           \
    static const data::FamilyEntry Entry##Name(                                                                        \
        {#Name, data::Family::Kind::Kind, &data::FamilyEntry::Load<data::Set<data::Name##T>>});

#undef KEYED
#undef KEYED_LIST
#undef PLAIN
#define KEYED(Name) MAKE_FAMILY(Name, KeyedSet, Keyed)
#define KEYED_LIST(Name) MAKE_FAMILY(Name, KeyedListSet, KeyedList)
#define PLAIN(Name) MAKE_FAMILY(Name, PlainSet, Plain)
