#pragma once
// A dynamic_cast that is fast enough for every frame: the result is cached for each class.
//
//     if (const auto* fader = Cast<const GroupFader>(component)) ...
#include <cstddef>
#include <cstdint>
#include <memory>
#include <typeinfo>

class CastTable
{
  public:
    static constexpr std::ptrdiff_t unknown = PTRDIFF_MIN, isNone = PTRDIFF_MIN + 1;

    // Returns the cached offset of the wanted class within objects of class `type`; `unknown` at first.
    std::ptrdiff_t& PlaceIn(const std::type_info* type)
    {
        if (_count * 2 >= _size) Grow();
        Entry& entry = Find(type);
        if (entry.type) return entry.place;
        _count++;
        entry = {type, unknown};
        return entry.place;
    }

  private:
    struct Entry
    {
        const std::type_info* type = nullptr;
        std::ptrdiff_t place = unknown;
    };

    Entry& Find(const std::type_info* type)
    {
        std::size_t at = reinterpret_cast<std::uintptr_t>(type) / 16;
        while (_entries[at & (_size - 1)].type && _entries[at & (_size - 1)].type != type) at++;
        return _entries[at & (_size - 1)];
    }

    void Grow()
    {
        const auto old = std::move(_entries);
        const std::size_t oldSize = _size;
        _size = _size ? _size * 2 : 64;
        _entries = std::make_unique<Entry[]>(_size);
        for (std::size_t i = 0; i < oldSize; i++)
            if (old[i].type) Find(old[i].type) = old[i];
    }

    std::unique_ptr<Entry[]> _entries;
    std::size_t _size = 0, _count = 0;
};

template <class To, class From>
To* Cast(From* from)
{
    if (!from) return nullptr;
    static thread_local CastTable places;
    std::ptrdiff_t& place = places.PlaceIn(&typeid(*from));
    auto* whole = static_cast<char*>(const_cast<void*>(dynamic_cast<const void*>(from)));
    if (place == CastTable::unknown)
    {
        auto* part = dynamic_cast<To*>(from);
        place = part ? reinterpret_cast<const char*>(part) - whole : CastTable::isNone;
    }
    return place == CastTable::isNone ? nullptr : reinterpret_cast<To*>(whole + place);
}
