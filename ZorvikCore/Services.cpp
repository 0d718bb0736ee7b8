#include "ZorvikCore/Services.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <set>
#include <stdexcept>
#include <typeinfo>

PlaceMap<ServicesManager::Slot*, bool>& ServicesManager::Registered()
{
    static PlaceMap<Slot*, bool> registered;
    return registered;
}

void ServicesManager::Add(Slot& slot, void* instance, IService* service, Owned<IService> owned)
{
    if (slot.IsTaken())
    {
        Logger::Error("Service was set twice.", Owner::Tag2,
                      {{"ticket", "services-1"},
                       {"type", slot.name.full},
                       {"instance was null", slot.instance ? "False" : "True"}});
        throw std::logic_error("You can not set a service twice! Destroy the first one if this was intentional");
    }
    slot.registered = true;
    slot.instance = instance;
    slot.service = service;
    slot.owned = std::move(owned);
    Registered().Add(&slot, true);
}

void ServicesManager::Remove(Slot& slot)
{
    if (!slot.instance) return;
    if (IService* service = slot.service.Get()) service->OnDestroy();
    slot.registered = false;
    slot.instance = nullptr;
    slot.service = nullptr;
    Registered().Remove(&slot);
    slot.owned.reset();
}

void ServicesManager::ReportMissing(const Slot& slot)
{
    Logger::Error("A requested Service does not exist", Owner::Tag2, {{"Service", std::string(slot.name.brief)}});
}

void ServicesManager::DeleteAll()
{
    struct Leaving
    {
        bool isNothing;
        Ref<IService> service;
        Owned<IService> owned;
    };

    FlowCore::EndAll(); // otherwise, a flow that waits for a dying service would resume without the others
    std::vector<Leaving> leaving;
    for (auto& [slot, _] : Registered())
    {
        leaving.push_back({!slot->instance, slot->service, std::move(slot->owned)});
        slot->registered = false;
        slot->instance = nullptr;
        slot->service = nullptr;
    }
    Registered().Clear();

    // The logger last, so that messages and failures of the others are still logged.
    const auto logger = std::ranges::find_if(
        leaving, [](const Leaving& one) { return dynamic_cast<Logger*>(one.service.Get()) != nullptr; });
    std::rotate(logger, std::ranges::next(logger, 1, leaving.end()), leaving.end());

    // Services are destroyed after the loop. One may be registered under several types, but is shut down only once.
    std::set<IService*> told;
    for (auto& [isNothing, reference, _] : leaving)
    {
        std::string type = "unknown";
        try
        {
            if (isNothing) throw std::logic_error("The registered service is nothing");
            IService* service = reference.Get();
            if (!service) continue; // its owner has already destroyed it
            if (!told.insert(service).second) continue;
            type = TypeNameOf(typeid(*service)).full;
            service->OnDestroy();
        }
        catch (...)
        {
            Logger::Exception(std::current_exception(), "Failed to shutdown service", Owner::Tag2,
                              {{"type", type}, {"ticket", "services-2"}});
        }
    }
}
