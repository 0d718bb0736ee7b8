#include "engine/ui/Signal.h"
#include "ZorvikCore/Logger.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Command.h"

namespace engine
{
REFLECT(EventHandler, void, Field(target), Field(method), Field(value), Field(object))

void ReportListener()
{
    Logger::Exception(std::current_exception(), "Exception in a listener", Owner::Tag10);
}

static bool CallMember(const Any& member, const Any& argument)
{
    if (const auto* bound = member.Get<BoundMethod>()) return bound->call(bound->object, argument);
    const auto* command = member.Get<std::shared_ptr<Command>>();
    if (!command || !*command) return false;
    (*command)->ExecuteAsync(argument).Forget();
    return true;
}

void EventHandler::Call(const Any& told) const
{
    const SceneObject* host = target.Get();
    if (!host) return;
    for (const auto& component : host->Components())
    {
        const Any member = ReadMember(component->Reflect(), method);
        if (!member) continue;
        if (CallMember(member, object ? Any(object.Get()) : value ? value : told)) return;
        if (!object) continue;
        for (const auto& part : object->Components())
            if (CallMember(member, Any(part.get()))) return;
    }
    Logger::Warning("An event's handler can't be called", Owner::Tag10, {{"object", host->Name()}, {"method", method}});
}
} // namespace engine
