#include "ZorvikCore/Event.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>

static std::vector<ListenerList*>& Lists()
{
    static std::vector<ListenerList*> lists;
    return lists;
}

void EventManager::ClearAllListeners()
{
    for (ListenerList* list : Lists()) list->Clear();
}

std::size_t ListenerList::Hash::operator()(const Listener& listener) const
{
    return reinterpret_cast<std::uintptr_t>(listener.object) / 16 + reinterpret_cast<std::uintptr_t>(listener.call);
}

void ListenerList::Add(const Listener& listener)
{
    if (!listener.life->alive || !_listeners.Add(listener)) return;
    if (!std::exchange(_isKnown, true)) Lists().push_back(this);
    auto& heard = listener.life->heard;
    if (std::find(heard.begin(), heard.end(), this) == heard.end()) heard.push_back(this);
}

void ListenerList::Forget(const Life* life)
{
    std::vector<Listener> gone;
    for (const Listener& listener : _listeners)
        if (listener.life == life) gone.push_back(listener);
    for (const Listener& listener : gone) _listeners.Remove(listener);
}

ListenerList::Snapshot::Snapshot(ListenerList& list) : _list(list)
{
    if (list._listeners.Count() > std::size(_few))
    {
        _many = std::exchange(list._spare, {}); // a nested firing allocates its own memory
        _many.resize(list._listeners.Count());
        _first = _many.data();
    }
    for (const Listener& listener : list._listeners)
    {
        _first[_count++] = listener;
        ++listener.life->refs;
    }
}

ListenerList::Snapshot::~Snapshot()
{
    for (const Listener& listener : *this) listener.life->Release();
    if (_many.capacity() > _list._spare.capacity()) _list._spare = std::move(_many);
}

bool EventManager::MayRegister(const void* listener)
{
    if (!ServicesManager::Get<EventManager>())
    {
        Logger::Warning("Not registering event because the event manager hasn't been created", Owner::Tag10);
        return false;
    }
    if (!listener) Logger::Warning("Not registering a null callback.", Owner::Tag10);
    return listener != nullptr;
}

void EventManager::ReportListener(const TypeName& event)
{
    const auto error = std::current_exception();
    Logger::Exception(error, "Exception during event callback", Owner::Tag10,
                      {{"eventName", std::string(event.brief)}, {"miniStack", Describe(error).stack.substr(0, 256)}});
}
