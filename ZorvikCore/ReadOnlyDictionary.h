#pragma once
// A read-only view of somebody else's map: later changes show through, and the map must outlive it.
//
//     ReadOnlyDictionary<std::string, int> Shop::GetPrices() const { return _prices; }
#include "ZorvikCore/Places.h"

template <class Key, class Value, class Map = PlaceMap<Key, Value>>
class ReadOnlyDictionary
{
  public:
    ReadOnlyDictionary(const Map& map) : _map(&map) {}
    ReadOnlyDictionary(const Map&&) = delete;

    std::size_t Count() const { return _map->Count(); }
    bool Empty() const { return _map->Empty(); }

    template <class K>
    bool Contains(const K& key) const
    {
        return _map->Contains(key);
    }

    template <class K>
    const Value* Find(const K& key) const
    {
        return _map->Find(key);
    }

    auto begin() const { return _map->begin(); }
    auto end() const { return _map->end(); }

  private:
    const Map* _map;
};
