#pragma once
// A set and a map whose order is the same on every machine: entries keep their places, and a new one takes the most
// recently vacated place, or comes last. A set that becomes empty starts again from its first place; a map does not,
// unless it is cleared. Lookups are hashed.
//
//     PlaceMap<std::string, int> ages;
//     ages.Add("Ann", 3);                              // false if there is one already
//     if (int* age = ages.Find("Ann")) ++*age;
//     for (auto& [name, age] : ages) ...
//
// An entry keeps its address until the next one is added.
#include <cstddef>
#include <functional>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

template <class Key, class Item, class KeyOf, class Hash, class Equal>
class PlaceTable
{
    struct Entry
    {
        int next = -1; // index of the next entry in the same bucket, or of the next vacant place
        std::size_t hash = 0;
        std::optional<Item> item;
    };

    template <class E, class I>
    class Iterator
    {
      public:
        using value_type = std::remove_const_t<I>;
        using reference = I&;
        using pointer = I*;
        using difference_type = std::ptrdiff_t;
        using iterator_category = std::forward_iterator_tag;

        Iterator() = default;
        Iterator(E* at, E* end) : _at(at), _end(end) { Skip(); }

        I& operator*() const { return *_at->item; }
        I* operator->() const { return &*_at->item; }

        Iterator& operator++()
        {
            ++_at;
            Skip();
            return *this;
        }

        Iterator operator++(int)
        {
            Iterator old = *this;
            ++*this;
            return old;
        }

        bool operator==(const Iterator& other) const { return _at == other._at; }

      private:
        void Skip()
        {
            while (_at != _end && !_at->item) ++_at;
        }

        E* _at = nullptr;
        E* _end = nullptr;
    };

  public:
    using const_iterator = Iterator<const Entry, const Item>;

    std::size_t Count() const { return _count; }
    bool Empty() const { return _count == 0; }

    void Clear()
    {
        _entries.clear();
        _buckets.clear();
        _vacant = -1;
        _count = 0;
    }

    const_iterator begin() const { return {_entries.data(), _entries.data() + _entries.size()}; }
    const_iterator end() const { return {_entries.data() + _entries.size(), _entries.data() + _entries.size()}; }

  protected:
    using iterator = Iterator<Entry, Item>;

    iterator First() { return {_entries.data(), _entries.data() + _entries.size()}; }
    iterator Last() { return {_entries.data() + _entries.size(), _entries.data() + _entries.size()}; }

    template <class K>
    Item* FindItem(const K& key) const
    {
        if (_buckets.empty()) return nullptr;
        const std::size_t hash = Hash{}(key);
        for (int i = _buckets[hash % _buckets.size()]; i >= 0; i = _entries[i].next)
            if (_entries[i].hash == hash && Equal{}(KeyOf{}(*_entries[i].item), key))
                return const_cast<Item*>(&*_entries[i].item);
        return nullptr;
    }

    // The key must be new.
    Item& Insert(std::size_t hash, Item item)
    {
        int place = _vacant;
        if (place >= 0)
            _vacant = _entries[place].next;
        else
        {
            if (_entries.size() >= _buckets.size()) Grow();
            place = static_cast<int>(_entries.size());
            _entries.emplace_back();
        }
        Entry& entry = _entries[place];
        entry.hash = hash;
        entry.item.emplace(std::move(item));
        Link(place);
        ++_count;
        return *entry.item;
    }

    template <class K>
    std::optional<Item> Take(const K& key)
    {
        if (_buckets.empty()) return {};
        const std::size_t hash = Hash{}(key);
        for (int* link = &_buckets[hash % _buckets.size()]; *link >= 0; link = &_entries[*link].next)
        {
            const int place = *link;
            Entry& entry = _entries[place];
            if (entry.hash != hash || !Equal{}(KeyOf{}(*entry.item), key)) continue;
            *link = entry.next;
            entry.next = _vacant;
            _vacant = place;
            --_count;
            return std::exchange(entry.item, std::nullopt); // its destructor runs after the table is consistent again
        }
        return {};
    }

  private:
    void Link(int place)
    {
        int& bucket = _buckets[_entries[place].hash % _buckets.size()];
        _entries[place].next = bucket;
        bucket = place;
    }

    void Grow()
    {
        // Odd sizes spread pointers better: as hashes, these are multiples of eight.
        _buckets.assign(_buckets.empty() ? 7 : _buckets.size() * 2 + 1, -1);
        for (std::size_t i = 0; i < _entries.size(); i++) Link(static_cast<int>(i)); // grows only when none is vacant
    }

    std::vector<Entry> _entries;
    std::vector<int> _buckets;
    int _vacant = -1;
    std::size_t _count = 0;
};

struct PlaceSetKey
{
    template <class T>
    const T& operator()(const T& item) const
    {
        return item;
    }
};

template <class T, class Hash = std::hash<T>, class Equal = std::equal_to<>>
class PlaceSet : public PlaceTable<T, T, PlaceSetKey, Hash, Equal>
{
  public:
    template <class K>
    bool Contains(const K& item) const
    {
        return this->FindItem(item) != nullptr;
    }

    bool Add(T item)
    {
        if (Contains(item)) return false;
        const std::size_t hash = Hash{}(item);
        this->Insert(hash, std::move(item));
        return true;
    }

    template <class K>
    bool Remove(const K& item)
    {
        const auto taken = this->Take(item);
        if (taken && this->Empty()) this->Clear();
        return taken.has_value();
    }

    // Forgets vacated places, so that new items are added at the end again.
    void ForgetVacancies()
    {
        const PlaceSet before = std::exchange(*this, {});
        for (const T& item : before) Add(item);
    }
};

template <class Key, class Value>
struct PlaceMapItem
{
    const Key key;
    Value value;
};

struct PlaceMapKey
{
    template <class Item>
    const auto& operator()(const Item& item) const
    {
        return item.key;
    }
};

template <class Key, class Value, class Hash = std::hash<Key>, class Equal = std::equal_to<>>
class PlaceMap : public PlaceTable<Key, PlaceMapItem<Key, Value>, PlaceMapKey, Hash, Equal>
{
    using Base = PlaceTable<Key, PlaceMapItem<Key, Value>, PlaceMapKey, Hash, Equal>;

  public:
    using Base::begin;
    using Base::end;
    auto begin() { return this->First(); }
    auto end() { return this->Last(); }

    template <class K>
    bool Contains(const K& key) const
    {
        return this->FindItem(key) != nullptr;
    }

    template <class K>
    Value* Find(const K& key)
    {
        auto* item = this->FindItem(key);
        return item ? &item->value : nullptr;
    }

    template <class K>
    const Value* Find(const K& key) const
    {
        auto* item = this->FindItem(key);
        return item ? &item->value : nullptr;
    }

    // Throws std::out_of_range if the key is missing.
    template <class K>
    Value& At(const K& key)
    {
        if (Value* value = Find(key)) return *value;
        throw std::out_of_range("no such key");
    }

    template <class K>
    const Value& At(const K& key) const
    {
        if (const Value* value = Find(key)) return *value;
        throw std::out_of_range("no such key");
    }

    // Returns false and changes nothing if the key already exists.
    bool Add(Key key, Value value)
    {
        if (Contains(key)) return false;
        const std::size_t hash = Hash{}(key);
        this->Insert(hash, {std::move(key), std::move(value)});
        return true;
    }

    // Returns the value of the key; adds a default value if the key is missing.
    Value& operator[](const Key& key)
    {
        if (Value* value = Find(key)) return *value;
        return this->Insert(Hash{}(key), {key, Value{}}).value;
    }

    template <class K>
    bool Remove(const K& key)
    {
        return this->Take(key).has_value();
    }
};
