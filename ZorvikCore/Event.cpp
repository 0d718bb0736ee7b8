#include "ZorvikCore/Event.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Logger.h"

static std::vector<void (*)()>& Clears()
{
    static std::vector<void (*)()> clears;
    return clears;
}

void EventManager::ClearLater(void (*clear)())
{
    Clears().push_back(clear);
}

void EventManager::ClearAllListeners()
{
    for (auto clear : Clears()) clear();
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
