#pragma once
// Game data of a few rows, made by a test. Include the tables of the families as well: schema/heroes_tables.h.
//
//     TestGameData gameData;
//     gameData.Add<SO_HeroData>({{"hero_a", {.NatStar = 3}}});
//     gameData.Add<SO_StringData>({{"play", {english, french}}});
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <flatbuffers/flatbuffers.h>

template <class Row>
flatbuffers::Offset<void> PackItem(flatbuffers::FlatBufferBuilder& builder, const Row& row)
{
    return Row::TableType::Pack(builder, &row).o;
}

// Builds a table with one or two lists, the form that the root of every file has.
inline flatbuffers::Offset<void> PackLists(flatbuffers::FlatBufferBuilder& builder, flatbuffers::uoffset_t first,
                                           flatbuffers::uoffset_t second = 0)
{
    const auto start = builder.StartTable();
    builder.AddOffset(4, flatbuffers::Offset<void>(first));
    if (second) builder.AddOffset(6, flatbuffers::Offset<void>(second));
    return builder.EndTable(start);
}

template <class Row>
flatbuffers::Offset<void> PackItem(flatbuffers::FlatBufferBuilder& builder, const std::vector<Row>& rows)
{
    std::vector<flatbuffers::Offset<void>> packed;
    for (const Row& row : rows) packed.push_back(PackItem(builder, row));
    return PackLists(builder, builder.CreateVector(packed).o);
}

template <class Item>
std::string FileOf(const std::map<std::string, Item>& items)
{
    flatbuffers::FlatBufferBuilder builder;
    std::vector<std::string> keys;
    std::vector<flatbuffers::Offset<void>> values;
    for (const auto& [key, item] : items)
    {
        keys.push_back(key);
        values.push_back(PackItem(builder, item));
    }
    const auto keyList = builder.CreateVectorOfStrings(keys).o;
    builder.Finish(PackLists(builder, keyList, builder.CreateVector(values).o));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

class TestGameData : public IGameDataProvider
{
  public:
    template <class Set>
    void Add(const std::map<std::string, typename Set::ItemType>& items)
    {
        _sets[&FamilyOf(static_cast<Set*>(nullptr))] = std::make_shared<Set>(FileOf(items));
    }

  private:
    const void* Find(const data::Family& family, bool) const override
    {
        const auto found = _sets.find(&family);
        return found == _sets.end() ? nullptr : found->second.get();
    }

    std::map<const data::Family*, std::shared_ptr<const void>> _sets;
};
