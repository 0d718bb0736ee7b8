#pragma once
// Switches pictures and objects of a template between named looks. What a look doesn't mention is as it was originally.
//
//     { "type": "DistributedStateSwitcher", "States": [ { "StateId": "Disabled",
//         "Images": [ { "Target": "@Portrait", "Material": "greyscale" } ],
//         "Objects": [ { "Target": "@Shade", "Enabled": true } ] }, { "StateId": "Enabled" } ] }
#include "engine/draw/Color.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace battle
{
class DistributedStateSwitcher : public engine::Component
{
    REFLECTED(DistributedStateSwitcher)
  public:
    struct ImageState
    {
        RECORD(ImageState)
        Ref<engine::Image> Target;
        engine::Share<engine::Material> Material;
        ::Color Color;
    };

    struct ObjectState
    {
        RECORD(ObjectState)
        Ref<engine::SceneObject> Target;
        bool Enabled = false;
    };

    struct State
    {
        RECORD(State)
        std::string StateId;
        std::vector<ImageState> Images;
        std::vector<ObjectState> Objects;
    };

    // An unknown id changes nothing. If two looks share an id, the later one counts.
    void SwitchState(std::string_view stateId);

    void OnCreated() override;

  private:
    static void Apply(const State& state);

    std::vector<State> _states;
    State _defaultState;
    std::string _shown;
};
} // namespace battle
