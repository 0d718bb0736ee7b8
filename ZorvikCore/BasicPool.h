#pragma once
// An object pool. Its owner decides how objects are made, reset and destroyed. T is a handle to an object, such as
// std::shared_ptr<Shot> or Ref<ShotView>.
//
//     BasicPool<std::shared_ptr<Shot>> shots([] { return std::make_shared<Shot>(); },
//                                            [](const auto& shot) { shot->Reset(); });
//     auto shot = shots.Take();
//     shots.Return(shot);                             // the next one to be taken
//
// Objects that must be loaded first are made by a function that returns a Task, and taken with TakeAsync.
// A pool grows without limit. Dispose releases its objects; only there, the clean-up function is called.
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <functional>
#include <stdexcept>
#include <vector>

template <class T>
class BasicPool
{
  public:
    using CreationFunction = std::function<T()>;
    using CreationFunctionAsync = std::function<Task<T>()>;
    using ResetFunction = std::function<void(const T&)>;
    using CleanupFunction = std::function<void(const T&)>;
    using PoolExpandedFunction = std::function<void(int inUse)>; // called when none was available and one was made

    BasicPool(CreationFunction create, ResetFunction reset, CleanupFunction clean = {}, std::size_t preloadCount = 0,
              PoolExpandedFunction expanded = {})
        : _create(std::move(create)), _reset(std::move(reset)), _clean(std::move(clean)), _expanded(std::move(expanded))
    {
        if (!_create) throw std::invalid_argument("Missing pool creation function!");
        Preload(preloadCount);
    }

    BasicPool(CreationFunctionAsync create, ResetFunction reset, CleanupFunction clean = {},
              PoolExpandedFunction expanded = {})
        : _createAsync(std::move(create)), _reset(std::move(reset)), _clean(std::move(clean)),
          _expanded(std::move(expanded))
    {
        if (!_createAsync) throw std::invalid_argument("Missing pool creation function!");
    }

    BasicPool(BasicPool&&) = default;
    BasicPool& operator=(BasicPool&&) = default;

    // Makes objects until the pool has this many, including those in use. Not for objects that must be loaded.
    void Preload(std::size_t preloadCount)
    {
        while (_used->size() + _available.size() < preloadCount) _available.push_back(_create());
    }

    T Take()
    {
        if (!_create)
        {
            Logger::Error("BasicPool was setup using async functions. Use TakeAsync, instead.", Owner::Tag7);
            return T();
        }
        return _available.empty() ? Expand(_create(), _expanded, *_used) : TakeAvailable();
    }

    // Returns an empty handle if the token is already cancelled. A creation that has begun is always finished.
    Task<T> TakeAsync(CancellationToken token = {})
    {
        if (token.IsCancelled()) return DoneTask(T());
        if (!_createAsync)
        {
            Logger::Error("BasicPool was setup using non-async functions. Use Take, instead.", Owner::Tag7);
            return DoneTask(T());
        }
        if (!_available.empty()) return DoneTask(TakeAvailable());
        return TakeNew(_createAsync, _expanded, _used);
    }

    void Return(T object)
    {
        if (FindUsed(object) == _used->rend())
        {
            Logger::Warning("Trying to return an object to the pool that was never part of the pool!", Owner::Tag10, {},
                            ReportingMethod::LocalOnly);
            return;
        }
        _reset(object);
        const auto place = FindUsed(object); // again, since the reset may have taken or returned others
        if (place == _used->rend()) return;
        _used->erase(std::next(place).base());
        _available.push_back(std::move(object));
    }

    // Returns all objects to the pool. The one that was taken first will be the next to be taken.
    void ReturnAll()
    {
        while (!_used->empty()) Return(_used->back());
    }

    void Dispose()
    {
        for (auto* objects : {&_available, _used.get()})
            while (!objects->empty())
            {
                const T object = std::move(objects->back());
                objects->pop_back();
                if (_clean) _clean(object);
            }
    }

  private:
    using Objects = std::vector<T>;

    T TakeAvailable()
    {
        _used->push_back(std::move(_available.back()));
        _available.pop_back();
        return _used->back();
    }

    static T Expand(T object, const PoolExpandedFunction& expanded, Objects& used)
    {
        if (expanded) expanded(static_cast<int>(used.size()));
        used.push_back(object);
        return object;
    }

    // Static, since the pool may be gone when the object is ready.
    static Task<T> TakeNew(CreationFunctionAsync create, PoolExpandedFunction expanded, std::shared_ptr<Objects> used)
    {
        co_return Expand(co_await create(), expanded, *used);
    }

    auto FindUsed(const T& object) { return std::find(_used->rbegin(), _used->rend(), object); }

    CreationFunction _create;
    CreationFunctionAsync _createAsync; // set instead of _create if objects must be loaded
    ResetFunction _reset;
    CleanupFunction _clean;
    PoolExpandedFunction _expanded;

    // Both lists are used from the end: the object that was added last is the first to be taken or found.
    Objects _available;
    std::shared_ptr<Objects> _used = std::make_shared<Objects>();
};
