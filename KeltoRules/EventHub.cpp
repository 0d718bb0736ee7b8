#include "KeltoRules/EventHub.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
HubListener::~HubListener()
{
    if (_hub) _hub->Forget(*this);
}

void EventHub::Dispose()
{
    for (const auto& [event, listeners] : _listeners)
        for (const Listener& listener : listeners)
        {
            listener.owner->_hub = nullptr;
            listener.owner->_registrations.clear();
        }
    _listeners.clear();
    for (Listener& call : _calls) call.owner = nullptr;
}

void EventHub::ForgetVacancies()
{
    for (auto& [event, listeners] : _listeners) listeners.ForgetVacancies();
}

void EventHub::Add(const TypeName& event, const Listener& listener)
{
    if (!listener.owner) return Logger::Warning("Not registering a null callback.", Owner::Tag10);
    if (!_listeners[&event].Add(listener)) return;
    listener.owner->_hub = this;
    listener.owner->_registrations.push_back({&event, listener.object, listener.call});
}

void EventHub::Remove(const TypeName& event, const Listener& listener)
{
    const auto listeners = _listeners.find(&event);
    if (listeners == _listeners.end() || !listeners->second.Remove(listener)) return;
    std::erase(listener.owner->_registrations, HubListener::Registration{&event, listener.object, listener.call});
}

void EventHub::Forget(const HubListener& owner)
{
    for (const auto& [event, object, call] : owner._registrations)
        if (const auto listeners = _listeners.find(event); listeners != _listeners.end())
            listeners->second.Remove(Listener{object, call});
    for (Listener& call : _calls)
        if (call.owner == &owner) call.owner = nullptr;
}

void EventHub::ReportListener(const TypeName& event)
{
    Logger::Exception(std::current_exception(), "Exception during event callback", Owner::Tag10,
                      {{"eventName", std::string(event.brief)}});
}
} // namespace sim
