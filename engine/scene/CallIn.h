#pragma once
#include "engine/scene/Component.h"

namespace engine
{
// Logs the current exception with the component's name. Call it in a catch block.
void ReportCallIn(const Component& component);

// Calls a function of a component. Exceptions are logged, so that the frame goes on.
template <class F>
void CallIn(Component& component, F&& call)
{
    const Ref<Component> living = &component;
    try
    {
        call();
    }
    catch (...)
    {
        if (living) ReportCallIn(component);
    }
}
} // namespace engine
