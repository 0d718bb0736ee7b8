#include "engine/scene/Component.h"
#include "ZorvikCore/EngineLogBridge.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
REFLECT(Component, void)

void Component::SetEnabled(bool enabled)
{
    if (_enabled == enabled) return;
    _enabled = enabled;
    if (!_host) return;
    if (enabled)
        SceneObject::EnableIfDue(*this);
    else
        SceneObject::DisableIfDue(*this);
}

CancellationToken Component::LifeToken()
{
    if (!_life)
    {
        _life.emplace();
        if (!Alive()) _life->Cancel();
    }
    return _life->Token();
}

void Component::End()
{
    Die();
    if (_life) _life->Cancel();
}

Task<> Component::StartRoutine(Task<> routine)
{
    if (!_enabled || !_host || !_host->Active())
        routine.Core()->End();
    else
    {
        if (!_routines) _routines = Make<::Object>();
        routine.Core()->MoveTo(*_routines);
    }
    return routine;
}

void Component::StopRoutine(const Task<>& routine)
{
    routine.Core()->End();
}

void ReportCallIn(const Component& component)
{
    EngineLogBridge::OnException(std::current_exception(),
                                 TypeNameOf(typeid(component)).full + " of " +
                                     (component.Host() ? component.Host()->Name() : "nothing"));
}
} // namespace engine
