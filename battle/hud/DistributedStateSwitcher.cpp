#include "battle/hud/DistributedStateSwitcher.h"
#include "engine/draw/Material.h"
#include <algorithm>

namespace battle
{
using ImageState = DistributedStateSwitcher::ImageState;
using ObjectState = DistributedStateSwitcher::ObjectState;
using State = DistributedStateSwitcher::State;
REFLECT(ImageState, void, Field(Target), Field(Material), Field(Color))
REFLECT(ObjectState, void, Field(Target), Field(Enabled))
REFLECT(State, void, Field(StateId), Field(Images), Field(Objects))
REFLECT(DistributedStateSwitcher, engine::Component, Field(_states, "States"))

template <class T>
static bool IsIn(const std::vector<T>& entries, const T& entry)
{
    return std::ranges::any_of(entries, [&](const T& known) { return known.Target == entry.Target; });
}

void DistributedStateSwitcher::OnCreated()
{
    for (const State& state : _states)
    {
        for (const ImageState& image : state.Images)
            if (const engine::Image* target = image.Target.Get(); target && !IsIn(_defaultState.Images, image))
                _defaultState.Images.push_back({image.Target, target->GetMaterial(), target->GetColor()});
        for (const ObjectState& object : state.Objects)
            if (const engine::SceneObject* target = object.Target.Get(); target && !IsIn(_defaultState.Objects, object))
                _defaultState.Objects.push_back({object.Target, target->ActiveSelf()});
    }
}

void DistributedStateSwitcher::SwitchState(std::string_view stateId)
{
    const auto found = std::find_if(_states.rbegin(), _states.rend(),
                                    [stateId](const State& state) { return state.StateId == stateId; });
    if (found == _states.rend() || _shown == stateId) return;
    _shown = stateId;
    Apply(_defaultState);
    Apply(*found);
}

void DistributedStateSwitcher::Apply(const State& state)
{
    for (const ImageState& image : state.Images)
        if (engine::Image* target = image.Target.Get())
        {
            target->SetMaterial(image.Material);
            target->SetColor(image.Color);
        }
    for (const ObjectState& object : state.Objects)
        if (engine::SceneObject* target = object.Target.Get()) target->SetActive(object.Enabled);
}
} // namespace battle
