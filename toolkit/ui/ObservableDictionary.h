#pragma once
// A map for view models that announces its changes. Its entries have the order of a PlaceMap.
//
//     ObservableDictionary<std::string, HeroTab> HeroTabs;
//     HeroTabs.CollectionChanged.Add<&HeroDetailsView::OnTabsChanged>(this);
//     HeroTabs.Add("info", {.icon = "atlas-icons[hero_event]"});
//
//     void HeroDetailsView::OnTabsChanged(const DictionaryChange<std::string, HeroTab>& change)
//     {
//         if (change.kind == ListChangeKind::Add) AddTab(change.key, *change.now);
//     }
#include "ZorvikCore/Places.h"
#include "toolkit/ui/ObservableList.h"

// Describes an Add, Remove or Replace of one entry, or a Reset of all. The dictionary has already changed.
template <class Key, class Value>
struct DictionaryChange
{
    ListChangeKind kind;
    Key key;
    std::optional<Value> before, now;
};

template <class Key, class Value>
class ObservableDictionary
{
  public:
    std::size_t Count() const { return _entries.Count(); }
    bool Contains(const Key& key) const { return _entries.Contains(key); }
    const Value* Find(const Key& key) const { return _entries.Find(key); }
    const Value& At(const Key& key) const { return _entries.At(key); } // throws std::out_of_range if there is none
    auto begin() const { return _entries.begin(); }                    // { key, value }
    auto end() const { return _entries.end(); }

    // Returns false, and changes nothing, if the key already exists.
    bool Add(Key key, Value value)
    {
        if (!_entries.Add(key, value)) return false;
        CollectionChanged.Fire({ListChangeKind::Add, std::move(key), {}, std::move(value)});
        return true;
    }

    void Set(Key key, Value value)
    {
        Value* known = _entries.Find(key);
        if (!known)
        {
            Add(std::move(key), std::move(value));
            return;
        }
        Value before = std::exchange(*known, value);
        CollectionChanged.Fire({ListChangeKind::Replace, std::move(key), std::move(before), std::move(value)});
    }

    // Returns false, and changes nothing, if there is no such key.
    bool Remove(const Key& key)
    {
        const Value* known = Find(key);
        if (!known) return false;
        DictionaryChange<Key, Value> change{ListChangeKind::Remove, key, *known, {}};
        _entries.Remove(change.key);
        CollectionChanged.Fire(change);
        return true;
    }

    void Clear()
    {
        _entries.Clear();
        CollectionChanged.Fire({ListChangeKind::Reset, {}, {}, {}});
    }

    engine::Signal<const DictionaryChange<Key, Value>&> CollectionChanged;

  private:
    PlaceMap<Key, Value> _entries;
};
