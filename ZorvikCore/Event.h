#pragma once
// Events: how parts of the client tell each other what happened, without knowing each other.
//
//     struct HeroUpdated : Event<HeroUpdated, const std::shared_ptr<Hero>&> {};
//
//     HeroUpdated::RegisterListener<&HeroPanel::OnHeroUpdated>(this);
//     HeroUpdated::Fire(hero);
//
// A listener is an object and a member function: registered twice, it is called once. It is removed when its object
// dies. If it is merely unregistered while the event fires, it is still called this time; one that is added meanwhile
// is first called next time. A listener that throws is logged and doesn't stop the others; Fire then returns false.
//
// Listeners can only register while there is an EventManager, so it is the first of all services. Main thread only.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Places.h"
#include "ZorvikCore/Services.h"
#include <cstdint>

// The listeners of one event, whatever its arguments.
class ListenerList
{
  public:
    struct Listener
    {
        void* object = nullptr;
        void (*call)() = nullptr; // cast back to its real type by the event
        Life* life = nullptr;

        bool operator==(const Listener& other) const { return object == other.object && call == other.call; }
    };

    // A copy of the list, so that listeners may come and go while an event fires. Keeps their `Life` records.
    class Snapshot
    {
      public:
        explicit Snapshot(ListenerList& list);
        Snapshot(const Snapshot&) = delete;
        ~Snapshot();

        const Listener* begin() const { return _first; }
        const Listener* end() const { return _first + _count; }

      private:
        ListenerList& _list;
        Listener _few[16];
        std::vector<Listener> _many;
        Listener* _first = _few;
        std::size_t _count = 0;
    };

    void Add(const Listener& listener);
    void Remove(const Listener& listener) { _listeners.Remove(listener); }
    void Forget(const Life* life);
    void Clear() { _listeners.Clear(); }
    bool Empty() const { return _listeners.Empty(); }

  private:
    struct Hash
    {
        std::size_t operator()(const Listener& listener) const;
    };

    PlaceSet<Listener, Hash> _listeners;
    std::vector<Listener> _spare; // memory of an earlier snapshot, for reuse
    bool _isKnown = false;        // whether the EventManager knows the list, to clear it in OnDestroy
};

class EventManager : public Service
{
  public:
    void ClearAllListeners();
    void OnDestroy() override { ClearAllListeners(); }

    // The following are called by events only.
    static bool MayRegister(const void* listener);
    static void ReportListener(const TypeName& event); // call it in a catch block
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
        if (EventManager::MayRegister(object)) _listeners.Add(Of<M>(object));
    }

    template <auto M, class T>
    static void UnregisterListener(T* object)
    {
        if (object) _listeners.Remove(Of<M>(object));
    }

    static bool HasListeners() { return !_listeners.Empty(); }

  protected:
    static Result Call(const ListenerList::Listener& listener, A... arguments)
    {
        return reinterpret_cast<Result (*)(void*, A...)>(listener.call)(listener.object, static_cast<A>(arguments)...);
    }

    static inline ListenerList _listeners;

  private:
    template <auto M, class T>
    static ListenerList::Listener Of(T* object)
    {
        using C = typename MemberOf<decltype(M)>::Class;
        C* receiver = object;
        Result (*call)(void*, A...) = [](void* to, A... a) -> Result {
            return (static_cast<C*>(to)->*M)(static_cast<A>(a)...);
        };
        return {const_cast<void*>(static_cast<const void*>(receiver)), reinterpret_cast<void (*)()>(call),
                AsObject(const_cast<std::remove_const_t<T>*>(object))->GetLife()};
    }
};

template <class Self, class... A>
class Event : public EventListeners<Self, void, A...>
{
    using Base = EventListeners<Self, void, A...>;

  public:
    // Returns false if a listener threw.
    static bool Fire(A... arguments)
    {
        if (!Base::HasListeners()) return true;
        bool good = true;
        const ListenerList::Snapshot now(Base::_listeners);
        for (const auto& listener : now)
        {
            if (!listener.life->alive) continue;
            try
            {
                Base::Call(listener, arguments...);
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
    // Returns false if a listener threw or was cancelled.
    static Task<bool> Fire(A... arguments)
    {
        bool good = true;
        const ListenerList::Snapshot now(Base::_listeners);
        for (const auto& listener : now)
        {
            if (!listener.life->alive) continue;
            std::optional<Task<>> task;
            try
            {
                task = Base::Call(listener, arguments...);
                co_await *task;
            }
            catch (const FlowCancelled&)
            {
                if (!task || task->IsRunning()) throw; // this firing itself is ending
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
