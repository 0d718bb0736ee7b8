#include "engine/motion/AnimatorController.h"
#include <algorithm>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace engine
{
using AnimatorWay = AnimatorController::Way;
using AnimatorState = AnimatorController::State;
REFLECT(StateBehaviour, void)
REFLECT(AnimatorWay, void, Field(to), Field(when), Field(unless), Field(after), Field(blend))
REFLECT(AnimatorState, void, Field(name), Field(clip), Field(length), Field(speed), Field(loops), Field(layer),
        Field(next))

namespace
{
struct ControllerDescription
{
    RECORD(ControllerDescription)
    std::vector<AnimatorState> states;
    std::vector<AnimatorWay> fromAll;
};
REFLECT(ControllerDescription, void, Field(states), Field(fromAll))

const bool registered = Assets::Register<AnimatorController>(
    "animator", [](const AssetSource& source) { return std::make_shared<AnimatorController>(source); });
} // namespace

AnimatorController::AnimatorController(const AssetSource& source)
{
    // Behaviours are of many classes, and are read for each animator.
    json plain = source.json;
    for (std::size_t i = 0; i < plain.at("states").size(); i++)
    {
        json& state = plain["states"][i];
        const auto behaviours = state.find("behaviours");
        if (behaviours == state.end()) continue;
        _behaviours.emplace_back(static_cast<int>(i), std::make_shared<const json>(std::move(*behaviours)));
        state.erase(behaviours);
    }

    auto description = AssetSource{source.address, plain, source.assets}.As<ControllerDescription>();
    _states = std::move(description.states);
    _fromAll = std::move(description.fromAll);
    for (State& state : _states) state.hash = state.name;
    const auto resolve = [&](std::vector<Way>& ways) {
        for (Way& way : ways)
        {
            way.target = Find(way.to);
            if (way.target < 0) source.Report("a way leads to a state that isn't there");
        }
        std::erase_if(ways, [](const Way& way) { return way.target < 0; });
    };
    for (State& state : _states) resolve(state.next);
    resolve(_fromAll);
}

int AnimatorController::Find(NameHash name) const
{
    for (std::size_t i = 0; i < _states.size(); i++)
        if (_states[i].hash == name) return static_cast<int>(i);
    return -1;
}

std::vector<Share<Clip>> AnimatorController::Clips() const
{
    std::vector<Share<Clip>> clips;
    for (const State& state : _states)
        if (state.clip && std::find(clips.begin(), clips.end(), state.clip) == clips.end()) clips.push_back(state.clip);
    return clips;
}

std::vector<AnimatorController::OwnedBehaviour> AnimatorController::MakeBehaviours() const
{
    std::vector<OwnedBehaviour> made;
    for (const auto& [state, list] : _behaviours)
        for (auto& behaviour :
             AssetSource{Address(), *list, Engine::Current()->Part<Assets>()}.Objects<StateBehaviour>(*list))
            made.push_back({state, std::move(behaviour)});
    return made;
}
} // namespace engine
