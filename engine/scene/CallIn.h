#pragma once
#include "engine/scene/Component.h"

namespace engine
{
// In a catch block: names the component.
void ReportCallIn(const Component& component);

// Calls a component. Its exceptions are logged, and the frame goes on.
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
