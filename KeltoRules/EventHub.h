#pragma once
// The events by which the parts of one battle notify each other. Each battle has a hub of its own, so that two battles
// in one process never receive each other's events. The events are in Events.h.
//
//     struct UnitStunnedEvent : HubEvent<UnitStunnedEvent, IUnit&, bool> {};
//
//     UnitStunnedEvent::RegisterListener<&Unit::OnStunned>(hub, this);          // Unit is a HubListener
//     UnitStunnedEvent::Fire(hub, unit, true);
//
// Listeners are called one after the other in the order of their places (Places.h), which makes battles repeatable. A
// listener that is registered twice is only called once. One that is unregistered, but not destroyed, while the event
// fires is still called that time; one that is added meanwhile is called from the next time on. A listener that throws
// is logged, and doesn't stop the others.
#include "ZorvikCore/Event.h"
#include <unordered_map>

namespace sim
{
class EventHub;

// Base class of all listeners. When a listener is destroyed, it is unregistered from all events.
class HubListener
{
  public:
    HubListener() = default;
    HubListener(const HubListener&) = delete;
    HubListener& operator=(const HubListener&) = delete;

  protected:
    ~HubListener();

  private:
    friend class EventHub;

    struct Registration
    {
        const TypeName* event;
        void* object;
        void (*call)();

        bool operator==(const Registration&) const = default;
    };

    EventHub* _hub = nullptr;
    std::vector<Registration> _registrations;
};

class EventHub
{
  public:
    EventHub() = default;
    EventHub(const EventHub&) = delete;
    ~EventHub() { Dispose(); }

    // Removes all listeners, even those that an event in progress has yet to call. New ones may register.
    void Dispose();

    // Forgets the places of removed listeners, so that they no longer affect the order of new ones.
    void ForgetVacancies();

  private:
    friend class HubListener;
    template <class Self, class... A>
    friend class HubEvent;

    struct Listener
    {
        void* object = nullptr;
        void (*call)() = nullptr; // really a void (*)(void* object, payload…)
        HubListener* owner = nullptr;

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

    using Listeners = PlaceSet<Listener, ListenerHash>;

    void Add(const TypeName& event, const Listener& listener);
    void Remove(const TypeName& event, const Listener& listener);
    void Forget(const HubListener& owner);
    static void ReportListener(const TypeName& event); // call this in a catch block

    std::unordered_map<const TypeName*, Listeners> _listeners;
    std::vector<Listener> _calls; // the listeners of the events in progress, the innermost event's last
};

template <class Self, class... A>
class HubEvent
{
  public:
    template <auto M, class T>
    static void RegisterListener(EventHub& hub, T* object)
    {
        hub.Add(NameOf<Self>(), Of<M>(object));
    }

    template <auto M, class T>
    static void UnregisterListener(EventHub& hub, T* object)
    {
        hub.Remove(NameOf<Self>(), Of<M>(object));
    }

    static void Fire(EventHub& hub, A... payload)
    {
        const auto listeners = hub._listeners.find(&NameOf<Self>());
        if (listeners == hub._listeners.end()) return;
        const std::size_t first = hub._calls.size();
        hub._calls.insert(hub._calls.end(), listeners->second.begin(), listeners->second.end());
        const std::size_t end = hub._calls.size();
        for (std::size_t i = first; i < end; i++)
        {
            const EventHub::Listener listener = hub._calls[i];
            if (!listener.owner) continue; // destroyed meanwhile, or removed by Dispose
            try
            {
                reinterpret_cast<Call>(listener.call)(listener.object, payload...);
            }
            catch (...)
            {
                EventHub::ReportListener(NameOf<Self>());
            }
        }
        hub._calls.resize(first);
    }

  private:
    using Call = void (*)(void*, A...);

    template <auto M, class T>
    static EventHub::Listener Of(T* object)
    {
        using C = typename MemberOf<decltype(M)>::Class;
        C* receiver = object;
        const Call call = [](void* to, A... payload) { (static_cast<C*>(to)->*M)(static_cast<A>(payload)...); };
        return {const_cast<void*>(static_cast<const void*>(receiver)), reinterpret_cast<void (*)()>(call), object};
    }
};
} // namespace sim
