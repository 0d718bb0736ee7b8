#pragma once
// A list that keeps its elements when it is cleared, so that the next ones reuse the memory of their texts and lists.
//
//     frame.UnitEvadeEventDataItems.Add() = {unit.handle};
//     for (const auto& evaded : frame.UnitEvadeEventDataItems) ...
#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace frames
{
template <class T>
class Items
{
  public:
    Items() = default;
    Items(const Items& other) { *this = other; }
    Items(Items&& other) noexcept { *this = std::move(other); }

    Items& operator=(const Items& other)
    {
        resize(other._count);
        std::copy(other.begin(), other.end(), begin());
        return *this;
    }

    Items& operator=(Items&& other) noexcept
    {
        std::swap(_kept, other._kept);
        std::swap(_count, other._count);
        return *this;
    }

    // Adds an element in its initial state.
    T& Add()
    {
        static const T fresh{};
        if (_count == _kept.size())
            _kept.emplace_back();
        else
            _kept[_count] = fresh;
        return _kept[_count++];
    }

    // Fast path for callers that overwrite each element completely: new elements still have their earlier content.
    void resize(std::size_t count)
    {
        if (count > _kept.size()) _kept.resize(count);
        _count = count;
    }

    void Clear() { _count = 0; }

    std::size_t size() const { return _count; }
    bool empty() const { return _count == 0; }
    T& operator[](std::size_t index) { return _kept[index]; }
    const T& operator[](std::size_t index) const { return _kept[index]; }
    T* begin() { return _kept.data(); }
    T* end() { return begin() + _count; }
    const T* begin() const { return _kept.data(); }
    const T* end() const { return begin() + _count; }

  private:
    std::vector<T> _kept; // the first _count are in the list
    std::size_t _count = 0;
};
} // namespace frames
