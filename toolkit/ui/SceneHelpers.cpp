#include "toolkit/ui/SceneHelpers.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/SceneObject.h"

using engine::Component;

REFLECT(DelayedInitializer, Component, Field(_delayInMs), Field(_child))

Task<> DelayedInitializer::DelayStart()
{
    co_await Delay(_delayInMs / 1000.0);
    _child->SetActive(true);
}

void DelayedInitializer::OnDisabled()
{
    if (_child) _child->SetActive(false);
}
