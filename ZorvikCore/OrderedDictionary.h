#pragma once
// A map that is iterated in the order in which its entries were added. Lookups are hashed.
//
//     OrderedDictionary<std::string, int> ages;
//     ages.Add("Ann", 3);
//     ages.Set("Ann", 4);                              // stays where it is
//     ages.Add("Ann", 5);                              // goes last
//     for (auto& [name, age] : ages) ...
//
// An entry keeps its address until it is removed or added again.
#include <functional>
#include <list>
#include <unordered_map>
#include <utility>

template <class Key, class Value, class Hash = std::hash<Key>, class Equal = std::equal_to<Key>>
class OrderedDictionary
{
  public:
    struct Item
    {
        const Key key;
        Value value;
    };

    OrderedDictionary() = default;
    OrderedDictionary(OrderedDictionary&&) = default;
    OrderedDictionary& operator=(OrderedDictionary&&) = default;

    std::size_t Count() const { return _items.size(); }
    bool Empty() const { return _items.empty(); }
    bool Contains(const Key& key) const { return _places.contains(key); }

    Value* Find(const Key& key)
    {
        const auto place = _places.find(key);
        return place == _places.end() ? nullptr : &place->second->value;
    }

    const Value* Find(const Key& key) const { return const_cast<OrderedDictionary*>(this)->Find(key); }

    // Returns a default value if the key is missing.
    Value Get(const Key& key) const
    {
        const Value* value = Find(key);
        return value ? *value : Value{};
    }

    void Add(Key key, Value value)
    {
        Remove(key);
        _items.push_back({key, std::move(value)});
        _places.emplace(std::move(key), std::prev(_items.end()));
    }

    void Set(Key key, Value value)
    {
        if (Value* present = Find(key))
            *present = std::move(value);
        else
            Add(std::move(key), std::move(value));
    }

    bool Remove(const Key& key)
    {
        const auto place = _places.find(key);
        if (place == _places.end()) return false;
        _items.erase(place->second);
        _places.erase(place);
        return true;
    }

    void Clear()
    {
        _places.clear();
        _items.clear();
    }

    auto begin() { return _items.begin(); }
    auto end() { return _items.end(); }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

  private:
    std::list<Item> _items;
    std::unordered_map<Key, typename std::list<Item>::iterator, Hash, Equal> _places;
};
