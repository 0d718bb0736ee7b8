#include "engine/motion/AnimatorController.h"
#include "engine/scene/Engine.h"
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
    Share<AnimatorController> like;
    std::vector<AnimatorState> states;
    std::vector<AnimatorWay> fromAll;
};
REFLECT(ControllerDescription, void, Field(like), Field(states), Field(fromAll))

const bool registered = Assets::Register<AnimatorController>(
    "animator", [](const AssetSource& source) { return std::make_shared<AnimatorController>(source); });
} // namespace

AnimatorController::AnimatorController(const AssetSource& source)
{
    // Keeps the behaviours as JSON, since each animator makes its own objects from it.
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
    if (description.like) AddStatesOf(*description.like);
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

// Inherits the other controller's states, in its order. Own states replace those of the same name.
void AnimatorController::AddStatesOf(const AnimatorController& other)
{
    const auto states = std::exchange(_states, {});
    const auto behaviours = std::exchange(_behaviours, {});
    const auto add = [this](const std::vector<State>& from, std::size_t index, const Behaviours& all) {
        for (const auto& [state, list] : all)
            if (state == static_cast<int>(index)) _behaviours.emplace_back(static_cast<int>(_states.size()), list);
        _states.push_back(from[index]);
    };
    for (std::size_t i = 0; i < other._states.size(); i++)
        if (const auto own = std::ranges::find(states, other._states[i].hash, &State::hash); own != states.end())
            add(states, static_cast<std::size_t>(own - states.begin()), behaviours);
        else
            add(other._states, i, other._behaviours);
    for (std::size_t i = 0; i < states.size(); i++)
        if (Find(states[i].hash) < 0) add(states, i, behaviours);
    _fromAll.insert(_fromAll.end(), other._fromAll.begin(), other._fromAll.end());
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
