#pragma once
// Events: how parts of the client tell each other what happened, without knowing each other.
//
//     struct HeroUpdated : Event<HeroUpdated, const std::shared_ptr<Hero>&> {};
//
//     HeroUpdated::RegisterListener<&HeroPanel::OnHeroUpdated>(this);
//     HeroUpdated::Fire(hero);
//
// A listener is an object and a member function: registered twice, it is kept once. It leaves with its object's
// death. One that is merely unregistered while the event fires is still called by that firing; one that is added
// meanwhile is called from the next on. A listener that throws is logged and stops nobody; Fire then answers false.
//
// Events work while the EventManager is registered: the first of all services. Main thread only.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Places.h"
#include "ZorvikCore/Services.h"
#include <cstdint>

class EventManager : public Service
{
  public:
    void ClearAllListeners();
    void OnDestroy() override { ClearAllListeners(); }

    // What events need of the bus; nobody else calls these.
    static bool MayRegister(const void* listener);
    static void ClearLater(void (*clear)());
    static void ReportListener(const TypeName& event); // in a catch block
};

// The class to which a member function belongs.
template <class M>
struct MemberOf;

template <class C, class R, class... A>
struct MemberOf<R (C::*)(A...)>
{
    using Class = C;
};

template <class C, class R, class... A>
struct MemberOf<R (C::*)(A...) const>
{
    using Class = const C;
};

// The listeners of one event class; Result is void, or Task<> for those that are awaited.
template <class Self, class Result, class... A>
class EventListeners
{
  public:
    template <auto M, class T>
    static void RegisterListener(T* object)
    {
        if (!EventManager::MayRegister(object)) return;
        const Listener listener = Of<M>(object);
        if (!listener.life->alive || !_listeners.Add(listener)) return;
        static const bool clearedWithBus = (EventManager::ClearLater(&Clear), true);
        (void)clearedWithBus;
        auto& forgetters = listener.life->forgetters;
        for (auto forget : forgetters)
            if (forget == &Forget) return;
        forgetters.push_back(&Forget);
    }

    template <auto M, class T>
    static void UnregisterListener(T* object)
    {
        if (object) _listeners.Remove(Of<M>(object));
    }

    static bool HasListeners() { return !_listeners.Empty(); }

  protected:
    struct Listener
    {
        void* object = nullptr;
        Result (*call)(void*, A...) = nullptr;
        Life* life = nullptr;

        bool operator==(const Listener& other) const { return object == other.object && call == other.call; }
    };

    struct ListenerHash
    {
        std::size_t operator()(const Listener& listener) const
        {
            return reinterpret_cast<std::uintptr_t>(listener.object) / 16 +
                   reinterpret_cast<std::uintptr_t>(listener.call);
        }
    };

    // The listeners at this moment; their lives are kept while the snapshot exists.
    class Snapshot
    {
      public:
        Snapshot()
        {
            if (_listeners.Count() > std::size(_few))
            {
                _many = std::exchange(_spare, {}); // a firing within this one takes memory of its own
                _many.resize(_listeners.Count());
                _first = _many.data();
            }
            for (const Listener& listener : _listeners)
            {
                _first[_count++] = listener;
                ++listener.life->refs;
            }
        }

        Snapshot(const Snapshot&) = delete;

        ~Snapshot()
        {
            for (const Listener& listener : *this) listener.life->Release();
            if (_many.capacity() > _spare.capacity()) _spare = std::move(_many);
        }

        const Listener* begin() const { return _first; }
        const Listener* end() const { return _first + _count; }

      private:
        Listener _few[16];
        std::vector<Listener> _many;
        Listener* _first = _few;
        std::size_t _count = 0;
    };

  private:
    template <auto M, class T>
    static Listener Of(T* object)
    {
        using C = typename MemberOf<decltype(M)>::Class;
        C* receiver = object;
        return {const_cast<void*>(static_cast<const void*>(receiver)),
                [](void* to, A... a) -> Result { return (static_cast<C*>(to)->*M)(static_cast<A>(a)...); },
                AsObject(const_cast<std::remove_const_t<T>*>(object))->GetLife()};
    }

    static void Forget(Life* life)
    {
        std::vector<Listener> gone;
        for (const Listener& listener : _listeners)
            if (listener.life == life) gone.push_back(listener);
        for (const Listener& listener : gone) _listeners.Remove(listener);
    }

    static void Clear() { _listeners.Clear(); }

    static inline PlaceSet<Listener, ListenerHash> _listeners;
    static inline std::vector<Listener> _spare; // of a snapshot that has ended
};

template <class Self, class... A>
class Event : public EventListeners<Self, void, A...>
{
    using Base = EventListeners<Self, void, A...>;

  public:
    // False when a listener threw.
    static bool Fire(A... arguments)
    {
        if (!Base::HasListeners()) return true;
        bool good = true;
        const typename Base::Snapshot now;
        for (const auto& listener : now)
        {
            if (!listener.life->alive) continue;
            try
            {
                listener.call(listener.object, arguments...);
            }
            catch (...)
            {
                EventManager::ReportListener(NameOf<Self>());
                good = false;
            }
        }
        return good;
    }
};

// An event whose listeners are flows: each is awaited before the next is called.
template <class Self, class... A>
class AsyncEvent : public EventListeners<Self, Task<>, A...>
{
    using Base = EventListeners<Self, Task<>, A...>;

  public:
    // False when a listener threw or was cancelled.
    static Task<bool> Fire(A... arguments)
    {
        bool good = true;
        const typename Base::Snapshot now;
        for (const auto& listener : now)
        {
            if (!listener.life->alive) continue;
            std::optional<Task<>> task;
            try
            {
                task = listener.call(listener.object, arguments...);
                co_await *task;
            }
            catch (const FlowCancelled&)
            {
                if (!task || task->IsRunning()) throw; // it is this firing that ends
                EventManager::ReportListener(NameOf<Self>());
                good = false;
            }
            catch (...)
            {
                EventManager::ReportListener(NameOf<Self>());
                good = false;
            }
        }
        co_return good;
    }
};
