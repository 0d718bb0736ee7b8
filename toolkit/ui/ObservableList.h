#pragma once
// Lists for view models that announce their changes. List bindings show them (ListBinding.h).
//
//     class SummonViewModel : public ViewModel
//     {
//         REFLECTED(SummonViewModel)
//       public:
//         LIST_PROPERTY(std::shared_ptr<Hero>, Heroes)
//     };
//
//     REFLECT(SummonViewModel, ViewModel, Read(Heroes))
//
//     model->Heroes()->Assign(heroes);          // replaces all items in one change
//     for (const auto& hero : *model->Heroes()) …
#include "engine/ui/Signal.h"

enum class ListChangeKind
{
    Add,
    Remove,
    Replace,
    Move,
    Reset // all items
};

// Describes a change of `count` items, beginning at the index. The list has already changed.
struct ListChange
{
    ListChangeKind kind;
    int newStartingIndex = -1;
    int oldStartingIndex = -1;
    int count = 0;
};

class IObservableList
{
  public:
    virtual ~IObservableList() = default;

    virtual std::size_t Count() const = 0;
    virtual Any At(std::size_t index) const = 0; // empty if the item is null

    engine::Signal<const ListChange&> CollectionChanged;
};

// A list that announces its changes. Its methods throw std::out_of_range for an index beyond the end.
template <class T>
class ObservableList : public Object, public IObservableList
{
  public:
    ObservableList() = default;
    explicit ObservableList(std::vector<T> items) : _items(std::move(items)) {}

    std::size_t Count() const override { return _items.size(); }
    bool Empty() const { return _items.empty(); }
    const T& operator[](std::size_t index) const { return _items.at(index); }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }
    const std::vector<T>& Items() const { return _items; }

    Any At(std::size_t index) const override
    {
        const T& item = _items.at(index);
        if constexpr (requires { item == nullptr; })
            if (item == nullptr) return {};
        return item;
    }

    void Add(T item) { Insert(_items.size(), std::move(item)); }

    void Insert(std::size_t index, T item)
    {
        _items.insert(index == _items.size() ? _items.end() : Place(index), std::move(item));
        Tell(ListChangeKind::Add, index, -1, 1);
    }

    void AddRange(std::vector<T> items)
    {
        if (items.empty()) return;
        const std::size_t first = _items.size();
        std::ranges::move(items, std::back_inserter(_items));
        Tell(ListChangeKind::Add, first, -1, static_cast<int>(items.size()));
    }

    void Replace(std::size_t index, T item)
    {
        _items.at(index) = std::move(item);
        Tell(ListChangeKind::Replace, index, static_cast<int>(index), 1);
    }

    void RemoveAt(std::size_t index)
    {
        _items.erase(Place(index));
        Tell(ListChangeKind::Remove, static_cast<std::size_t>(-1), static_cast<int>(index), 1);
    }

    bool Remove(const T& item)
    {
        const auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        RemoveAt(static_cast<std::size_t>(found - _items.begin()));
        return true;
    }

    void Move(std::size_t from, std::size_t to)
    {
        const auto old = Place(from), now = Place(to);
        if (from < to)
            std::rotate(old, old + 1, now + 1);
        else
            std::rotate(now, old, old + 1);
        Tell(ListChangeKind::Move, to, static_cast<int>(from), 1);
    }

    void Assign(std::vector<T> items)
    {
        _items = std::move(items);
        Tell(ListChangeKind::Reset, static_cast<std::size_t>(-1), -1, 0);
    }

    void Clear() { Assign({}); }

    // Returns the index of the first item that matches, or -1.
    template <class F>
    int FindIndex(F&& match) const
    {
        const auto found = std::find_if(_items.begin(), _items.end(), match);
        return found == _items.end() ? -1 : static_cast<int>(found - _items.begin());
    }

  private:
    auto Place(std::size_t index)
    {
        if (index >= _items.size()) throw std::out_of_range("no such place in the list");
        return _items.begin() + static_cast<std::ptrdiff_t>(index);
    }

    void Tell(ListChangeKind kind, std::size_t now, int before, int count)
    {
        CollectionChanged.Fire({kind, static_cast<int>(now), before, count});
    }

    std::vector<T> _items;
};

// Declares a list of a view model. X() returns it, for reading and for changing it.
#define LIST_PROPERTY(T, Name)                                                                                         \
  public:                                                                                                              \
    ObservableList<T>* Name() const                                                                                    \
    {                                                                                                                  \
        return _##Name.get();                                                                                          \
    }                                                                                                                  \
                                                                                                                       \
  private:                                                                                                             \
    Owned<ObservableList<T>> _##Name = Make<ObservableList<T>>();                                                      \
                                                                                                                       \
  public:
