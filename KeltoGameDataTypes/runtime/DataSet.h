#pragma once
// The rows of one family of game data: what `GameDataService` loads and everybody reads.
//
//     const data::HeroDataT* hero = heroes->GetItem("hero_knight");      // nothing when there is none
//     for (std::string_view id : heroes->GetKeys()) ...
//
// Rows are constant, and two look-ups of one key give the same one: a row keeps its address for as long as its data set
// is loaded. It is read from the file when it is first asked for. Ids are compared exactly, letter case included.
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
// The bytes of a family's file, checked once, and where its keys and values lie.
class FamilyFile
{
  public:
    explicit FamilyFile(std::string bytes) : _bytes(std::move(bytes)) {}
    FamilyFile(const FamilyFile&) = delete; // the keys are views of the bytes

    const std::vector<std::string_view>& Keys() const { return _keys; }
    int Find(std::string_view key) const; // its index, or a negative number

  protected:
    std::string _bytes;
    std::vector<std::string_view> _keys;
};

// One row for each key.
template <class Row>
class KeyedSet : public FamilyFile
{
  public:
    // Throws std::runtime_error when the bytes are no such file.
    explicit KeyedSet(std::string bytes);
    ~KeyedSet();

    const Row* GetItem(std::string_view id) const;
    const std::vector<std::string_view>& GetKeys() const { return Keys(); }

  private:
    mutable std::unordered_map<std::string_view, std::unique_ptr<Row>> _rows;
};

// Several rows for each key, in their stored order; possibly none.
template <class Row>
class KeyedListSet : public FamilyFile
{
  public:
    explicit KeyedListSet(std::string bytes);
    ~KeyedListSet();

    const std::vector<Row>* GetItem(std::string_view id) const;
    const std::vector<std::string_view>& GetKeys() const { return Keys(); }

  private:
    mutable std::unordered_map<std::string_view, std::vector<Row>> _rows;
};

// Rows without keys, by their position.
template <class Row>
class PlainSet : public FamilyFile
{
  public:
    explicit PlainSet(std::string bytes);
    ~PlainSet();

    std::size_t Count() const { return _rows.size(); }
    const Row& operator[](std::size_t index) const { return _rows.at(index); }
    auto begin() const { return _rows.begin(); }
    auto end() const { return _rows.end(); }

  private:
    std::vector<Row> _rows;
};

// A family as the loader knows it.
struct Family
{
    enum class Kind
    {
        Keyed,
        KeyedList,
        Plain,
        OwnRoot
    };

    std::string_view name; // "HeroData": its file is HeroData.bin
    Kind kind;
    std::shared_ptr<void> (*load)(std::string bytes); // throws when the bytes are no such file
};

// By name.
const std::vector<Family>& AllFamilies();
} // namespace data
