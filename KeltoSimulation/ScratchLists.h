#pragma once
// Temporary lists that reuse their memory.
//
//     const auto targets = _context.GetScratchLists().Take<EntityHandle>();              // empty
//     TargetingQuery::FindTargetsInRadius(_context, layer, center, 2, *targets);
//
// A list belongs to the caller until the end of the scope. Functions called in the meantime get other lists.
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Vectors.h"
#include <tuple>
#include <vector>

namespace sim
{
class Collider2D;

// A unit and its rank in a target search, by which units are sorted.
struct RankedUnit
{
    IUnit* unit;
    float rank;
};

template <class T>
class ScratchList
{
  public:
    using Pool = std::vector<std::vector<T>>;

    explicit ScratchList(Pool& pool) : _pool(pool)
    {
        if (pool.empty()) return;
        _list = std::move(pool.back());
        pool.pop_back();
    }

    ~ScratchList()
    {
        _list.clear();
        _pool.push_back(std::move(_list));
    }

    ScratchList(const ScratchList&) = delete;

    std::vector<T>& operator*() const { return _list; }
    std::vector<T>* operator->() const { return &_list; }

  private:
    Pool& _pool;
    mutable std::vector<T> _list;
};

class ScratchLists
{
  public:
    template <class T>
    ScratchList<T> Take()
    {
        return ScratchList<T>(std::get<typename ScratchList<T>::Pool>(_pools));
    }

  private:
    template <class... T>
    using Pools = std::tuple<typename ScratchList<T>::Pool...>;

    Pools<EntityHandle, IUnit*, HeroUnit*, CreepUnit*, Gadget*, Collider2D*, StatusEffectApplication*, RankedUnit, Vec2>
        _pools;
};
} // namespace sim
