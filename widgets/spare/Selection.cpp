#include "widgets/spare/Selection.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"
#include <algorithm>

using namespace engine;

REFLECT(PreventDeselectionGroup, Component, Field(_initialSelection))
REFLECT(TabOrderListing, Component, Field(alias), Field(next), Field(prev))
REFLECT(TabOrderController, Component, Field(cycleA), Field(cycleB), Field(cycleC), Field(cycleD), Field(cycleE),
        Field(goCycleA), Field(goCycleB), Field(goCycleC), Field(goCycleD), Field(goCycleE))

void PreventDeselectionGroup::OnStarted()
{
    _selection = _initialSelection;
    Engine::Current()->Part<Pointers>().Select(_selection.Get());
}

void PreventDeselectionGroup::OnFrame()
{
    auto& pointers = Engine::Current()->Part<Pointers>();
    if (pointers.Selected())
        _selection = pointers.Selected();
    else if (_selection)
        pointers.Select(_selection.Get());
}

bool TabOrderController::IsTabRequested()
{
    return Engine::Current()->Part<Input>().IsKeyDown(Key::Tab);
}

bool TabOrderController::IsInverseRequested()
{
    return Engine::Current()->Part<Input>().IsKeyHeld(Key::Shift);
}

TabOrderListing* TabOrderController::TryGetSelected(const SceneObject* selected) const
{
    const std::pair<const std::vector<Ref<SceneObject>>&, const std::vector<Ref<TabOrderListing>>&> cycles[] = {
        {goCycleA, cycleA}, {goCycleB, cycleB}, {goCycleC, cycleC}, {goCycleD, cycleD}, {goCycleE, cycleE}};
    for (const auto& [objects, listings] : cycles)
        for (std::size_t i = 0; selected && i < std::min(objects.size(), listings.size()); i++)
            if (objects[i].Get() == selected) return listings[i].Get();
    return nullptr;
}
