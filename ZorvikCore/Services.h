#pragma once
// Services: the long-lived parts of the client, found by type.
//
//     ServicesManager::Set<WalletService>(Make<WalletService>());
//     const int gems = The<WalletService>().GetCurrency("gems");
//     if (auto* battle = ServicesManager::Get<IBattle>()) battle->Pause();     // one that comes and goes
//
// A service registers itself in its own .cpp: see services/GameService.h and toolkit/StartupManager.h. A service that
// has something to do in each frame runs a flow that awaits NextFrame() (MainLoop.h).
//
// Fetch a service where you need it. After a wait, fetch it again, or use a Ref.
// Main thread only.
#include "ZorvikCore/Object.h"
#include "ZorvikCore/Places.h"
#include "ZorvikCore/TypeName.h"

// The interface of all services. Derive from Service instead, since a registered service must also be an Object.
class IService
{
  public:
    virtual ~IService() = default;

    // Called when the registry removes the service, which usually dies next: unsubscribe, stop, release resources.
    virtual void OnDestroy() = 0;
};

class Service : public Object, public IService
{
  public:
    void OnDestroy() override {}
};

class ServicesManager
{
  public:
    // Registers a service and becomes its owner. A second one for the same type is an error: it is logged, thrown,
    // and the first stays.
    template <class T>
    static T* Set(Owned<T> service)
    {
        T* instance = service.get();
        Add(SlotOf<T>(), instance, instance, std::move(service));
        return instance;
    }

    // Registers a service that somebody else owns, or registers one under another type, such as an interface of it.
    // Once the service is dead, Get returns nullptr.
    template <class T>
    static T* Share(T* service)
    {
        Add(SlotOf<T>(), service, dynamic_cast<IService*>(service), nullptr);
        return service;
    }

    // Returns nullptr if there is no such service; `sendErrorLog` logs its absence as an error.
    template <class T>
    static T* Get(bool sendErrorLog = false)
    {
        Slot& slot = SlotOf<T>();
        if (!slot.registered && sendErrorLog) ReportMissing(slot);
        return slot.service ? static_cast<T*>(slot.instance) : nullptr;
    }

    // Returns whether T is taken: also after Set<T>(nullptr), when Get returns nullptr.
    template <class T>
    static bool Has()
    {
        return SlotOf<T>().IsTaken();
    }

    // Shuts the service down. If its OnDestroy throws, the caller gets the exception, and the service stays registered.
    template <class T>
    static void Delete()
    {
        Remove(SlotOf<T>());
    }

    // At quit and restart: ends all flows, empties the registry, then shuts each service down, the logger last.
    static void DeleteAll();

  private:
    struct Slot
    {
        const TypeName& name;
        bool registered = false;
        void* instance = nullptr; // a T*
        Ref<IService> service;
        Owned<IService> owned;

        bool IsTaken() const { return registered && (!instance || service); } // a dead service doesn't count
    };

    template <class T>
    static Slot& SlotOf()
    {
        static Slot slot{NameOf<T>()};
        return slot;
    }

    static void Add(Slot& slot, void* instance, IService* service, Owned<IService> owned);
    static void Remove(Slot& slot);
    static void ReportMissing(const Slot& slot);
    static PlaceMap<Slot*, bool>& Registered();
};

// A service that must exist. If it is missing, the listener, flow or step that asked ends, and the log says so.
template <class T>
T& The()
{
    if (T* service = ServicesManager::Get<T>()) return *service;
    ThrowMissing(NameOf<T>());
}
