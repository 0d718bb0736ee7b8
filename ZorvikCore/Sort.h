#pragma once
// Sorting in place, with the same result on every machine: battles are replayed, and standard libraries differ in
// where std::sort leaves equal items.
//
//     Sort(units, [](const Unit* a, const Unit* b) { return a->Cost() < b->Cost(); });
//
// `StableSort` keeps equal items in their order. `Sort` does so only in lists of up to 16 items, except those of
// exactly three: by cost, A1 B1 C0 becomes C0 B1 A1. `SortFirst` does the same, but may leave everything after the
// first few unsorted, which is much faster in a long list.
//
// `StableSort` replaces std::stable_sort: with Debian 12's standard library, clang 19 reports the deprecated
// get_temporary_buffer in it, which is an error under -Werror.
#include <bit>
#include <cstddef>
#include <functional>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

namespace sorting
{
// Restores the heap order below one item: no item may be less than its parent, which is at (i - 1) / 2.
template <class Item, class Less>
void SiftDown(std::span<Item> heap, std::size_t at, Less& less)
{
    while (true)
    {
        std::size_t first = at;
        for (std::size_t child = 2 * at + 1; child <= 2 * at + 2 && child < heap.size(); child++)
            if (less(heap[child], heap[first])) first = child;
        if (first == at) return;
        std::swap(heap[at], heap[first]);
        at = first;
    }
}

template <class Item, class Less>
void InsertionSort(std::span<Item> items, Less& less)
{
    for (std::size_t i = 1; i < items.size(); i++)
        for (std::size_t at = i; at > 0 && less(items[at], items[at - 1]); at--) std::swap(items[at], items[at - 1]);
}

template <class Item, class Less>
void HeapSort(std::span<Item> items, Less& less)
{
    auto greater = [&less](const Item& a, const Item& b) { return less(b, a); };
    for (std::size_t at = items.size() / 2; at-- > 0;) SiftDown(items, at, greater);
    while (items.size() > 1)
    {
        std::swap(items.front(), items.back());
        items = items.first(items.size() - 1);
        SiftDown(items, 0, greater);
    }
}

template <class Item, class Less>
void SortThree(Item& a, Item& b, Item& c, Less& less)
{
    if (less(b, a)) std::swap(a, b);
    if (less(c, a)) std::swap(a, c);
    if (less(c, b)) std::swap(b, c);
}

// Chooses a pivot, puts smaller items before it and greater ones behind it, and returns its index.
template <class Item, class Less>
std::size_t Partition(std::span<Item> items, Less& less)
{
    const std::size_t last = items.size() - 1;
    SortThree(items[0], items[last / 2], items[last], less);
    Item& pivot = items[last - 1];
    std::swap(items[last / 2], pivot);

    std::size_t left = 0, right = last - 1;
    while (true)
    {
        // The bounds are only needed if `less` contradicts itself, as it may with NaN.
        do ++left;
        while (left < last - 1 && less(items[left], pivot));
        do --right;
        while (right > 0 && less(pivot, items[right]));
        if (left >= right) break;
        std::swap(items[left], items[right]);
    }
    std::swap(items[left], pivot);
    return left;
}

// Sorts at least the first `wanted` items.
template <class Item, class Less>
void SortParts(std::span<Item> items, std::size_t wanted, int depth, Less& less)
{
    while (items.size() > 16)
    {
        if (depth-- == 0) return HeapSort(items, less);
        const std::size_t pivot = Partition(items, less);
        if (wanted > pivot + 1) SortParts(items.subspan(pivot + 1), wanted - pivot - 1, depth, less);
        items = items.first(pivot);
    }
    if (items.size() == 3) return SortThree(items[0], items[1], items[2], less);
    InsertionSort(items, less);
}

template <class Item, class Less>
void MergeSort(std::span<Item> items, Less& less)
{
    if (items.size() <= 16) return InsertionSort(items, less);
    const auto middle = items.begin() + items.size() / 2;
    MergeSort(std::span(items.begin(), middle), less);
    MergeSort(std::span(middle, items.end()), less);

    std::vector<Item> left(std::move_iterator(items.begin()), std::move_iterator(middle));
    auto right = middle, to = items.begin();
    for (Item& item : left)
    {
        while (right != items.end() && less(*right, item)) *to++ = std::move(*right++);
        *to++ = std::move(item);
    }
}
} // namespace sorting

template <class List, class Less = std::less<>>
void SortFirst(List&& list, std::size_t wanted, Less less = {})
{
    const std::span items(list);
    sorting::SortParts(items, wanted, 2 * static_cast<int>(std::bit_width(items.size())), less);
}

template <class List, class Less = std::less<>>
void Sort(List&& list, Less less = {})
{
    SortFirst(list, std::size(list), less);
}

template <class List, class Less = std::less<>>
void StableSort(List&& list, Less less = {})
{
    sorting::MergeSort(std::span(list), less);
}
