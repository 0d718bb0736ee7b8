#include "KeltoRules/EventHub.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
HubListener::~HubListener()
{
    if (_hub) _hub->Forget(this);
}

void EventHub::Add(const TypeName& event, const Listener& listener)
{
    if (!listener.owner) return Logger::Warning("Not registering a null callback.", Owner::Tag10);
    listener.owner->_hub = this;
    _listeners[&event].Add(listener);
}

void EventHub::Remove(const TypeName& event, const Listener& listener)
{
    if (const auto listeners = _listeners.find(&event); listeners != _listeners.end())
        listeners->second.Remove(listener);
}

void EventHub::Forget(const HubListener* owner)
{
    std::vector<Listener> gone;
    for (auto& [event, listeners] : _listeners)
    {
        gone.clear();
        for (const Listener& listener : listeners)
            if (listener.owner == owner) gone.push_back(listener);
        for (const Listener& listener : gone) listeners.Remove(listener);
    }
    for (Listener& call : _calls)
        if (call.owner == owner) call.owner = nullptr;
}

void EventHub::ReportListener(const TypeName& event)
{
    Logger::Exception(std::current_exception(), "Exception during event callback", Owner::Tag10,
                      {{"eventName", std::string(event.brief)}});
}
} // namespace sim
