#pragma once
// A priority queue: the smallest item comes out first. Equal ones come out in an order that only depends on what was
// put in and taken out before, the same on every machine.
//
//     PriorityQueue<Spawn, ByTimeLeft> spawns;
//     while (!spawns.Empty() && spawns.Peek().timeLeft <= 0) Launch(spawns.Dequeue());
#include "ZorvikCore/Sort.h"
#include <stdexcept>
#include <vector>

template <class T, class Less = std::less<T>>
class PriorityQueue
{
  public:
    explicit PriorityQueue(Less less = {}) : _less(std::move(less)) {}

    std::size_t Count() const { return _heap.size(); }
    bool Empty() const { return _heap.empty(); }
    void Clear() { _heap.clear(); }

    void Enqueue(T item)
    {
        _heap.push_back(std::move(item));
        for (std::size_t at = _heap.size() - 1; at > 0;)
        {
            const std::size_t parent = (at - 1) / 2;
            if (!_less(_heap[at], _heap[parent])) return;
            std::swap(_heap[at], _heap[parent]);
            at = parent;
        }
    }

    template <class Items>
    void EnqueueRange(const Items& items)
    {
        for (const auto& item : items) Enqueue(item);
    }

    // Peek and Dequeue throw std::logic_error when the queue is empty.
    const T& Peek() const
    {
        if (Empty()) throw std::logic_error("The specified PriorityQueue is empty.");
        return _heap.front();
    }

    T Dequeue()
    {
        Peek();
        std::swap(_heap.front(), _heap.back());
        T first = std::move(_heap.back());
        _heap.pop_back();
        sorting::SiftDown(std::span(_heap), 0, _less);
        return first;
    }

    // Iterates in heap order. Items may be changed in place as long as their relative order stays the same.
    auto begin() { return _heap.begin(); }
    auto end() { return _heap.end(); }
    auto begin() const { return _heap.begin(); }
    auto end() const { return _heap.end(); }

  private:
    std::vector<T> _heap;
    Less _less;
};
