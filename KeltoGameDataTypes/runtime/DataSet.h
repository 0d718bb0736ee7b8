#pragma once
// The rows of one family of game data, as `GameDataService` loads them.
//
//     const data::HeroDataT* hero = heroes->GetItem("hero_knight");      // null if there is none
//     for (std::string_view id : heroes->GetKeys()) ...
//
// Rows never change, and keep their addresses as long as their data set is loaded. A row is read from the file on first
// access. Ids are case-sensitive.
//
// The members of a row are in the header of its schema: "KeltoGameDataTypes/schema/heroes_generated.h". Main thread
// only.
#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace data
{
// The items of a file by key: rows, or lists of rows. The file's bytes must outlive this.
template <class Item>
class ItemsByKey
{
  public:
    using ItemType = Item;

    template <class Keys, class Values>
    ItemsByKey(const Keys* keys, const Values* values) : ItemsByKey(keys, values, [](auto&&...) { return true; })
    {
    }

    // Keeps only items for which isSound(key, stored value) is true.
    template <class Keys, class Values, class IsSound>
    ItemsByKey(const Keys* keys, const Values* values, IsSound isSound);
    ItemsByKey(const ItemsByKey&) = delete;
    ~ItemsByKey();

    const Item* GetItem(std::string_view id) const;
    const std::vector<std::string_view>& GetKeys() const { return _keys; } // sorted

  private:
    std::vector<std::string_view> _keys;
    std::vector<const void*> _values;
    mutable std::unordered_map<std::string_view, std::unique_ptr<Item>> _items;
};

struct FileBytes
{
    std::string bytes;
};

template <class Item>
class DataSet : private FileBytes, public ItemsByKey<Item>
{
  public:
    // Throws std::runtime_error if the bytes aren't such a file. Except for unsorted keys, the caller keeps them.
    explicit DataSet(std::string&& file);
};

// One row for each key.
template <class Row>
using KeyedSet = DataSet<Row>;

// Several rows for each key, in their stored order; possibly none.
template <class Row>
using KeyedListSet = DataSet<std::vector<Row>>;

// Rows without keys, found by their position.
template <class Row>
class PlainSet
{
  public:
    using value_type = Row;

    explicit PlainSet(std::string&& file);
    ~PlainSet();

    std::size_t Count() const { return _rows.size(); }
    const Row& operator[](std::size_t index) const { return _rows.at(index); }
    auto begin() const { return _rows.begin(); }
    auto end() const { return _rows.end(); }

  private:
    std::vector<Row> _rows;
};

// A family, as the code that loads it sees it.
struct Family
{
    std::string_view name;                             // "HeroData": its file is HeroData.bin
    std::shared_ptr<void> (*load)(std::string&& file); // returns the data set; throws if the bytes aren't such a file
};

// Returns all families, sorted by name.
const std::vector<const Family*>& AllFamilies();
} // namespace data
