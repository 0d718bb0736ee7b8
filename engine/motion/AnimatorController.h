#pragma once
// The states of an animator, which play clips, and the transitions between them.
//
//     { "unit": { "states": [                                                               units.animators.json
//         { "name": "idle", "clip": "unit-idle" },
//         { "name": "attack", "clip": "unit-attack", "next": [ { "to": "idle", "blend": 0.2 } ],
//           "behaviours": [ { "type": "CamShakeStateData", "ActivationTime": 0.4 } ] },
//         { "name": "stun", "clip": "unit-stun", "next": [ { "to": "idle", "unless": "stunned", "blend": 0.2 } ] } ],
//       "fromAll": [ { "to": "stun", "when": "stunned" } ] } }
//
// A controller that is "like" another inherits its states, except those that it defines under the same name.
//
// An animator begins with the first state. A state with a "layer" above 0 plays beside those of lower layers and
// overrides what they move; each layer begins with its own first state.
//
// The transition to a "next" state happens "when" a flag or trigger is set, "unless" a flag is set, and "after" a time
// in lengths of the state; without any of these, at the end of the state. "blend" is in seconds.
#include "engine/motion/Clip.h"
#include "engine/scene/NameHash.h"

namespace engine
{
class Animator;

// Base class for code that runs along with a state. Each animator has its own instance.
class StateBehaviour : public ::Object
{
    REFLECTED(StateBehaviour)
  public:
    virtual void OnEnter(Animator&) {}
    // Called in each step while the state plays. The time is in lengths of the state, and grows beyond 1 in loops.
    virtual void OnStep(Animator&, float /*normalizedTime*/) {}
    virtual void OnExit(Animator&) {}
    virtual void OnDisabled(Animator&) {}
    virtual void OnDestroyed(Animator&) {}
};

class AnimatorController : public Asset
{
  public:
    struct Way
    {
        RECORD(Way)
        NameHash to, when, unless;
        std::optional<float> after;
        float blend = 0;
        int target = -1; // index of the state that `to` names
    };

    struct State
    {
        RECORD(State)
        std::string name;
        Share<Clip> clip;
        float length = 1;          // only used without a clip
        float speed = 1;           // of the clip
        std::optional<bool> loops; // if missing, as the clip does
        int layer = 0;
        std::vector<Way> next;
        NameHash hash;

        float Length() const { return clip && clip->Length() > 0 ? clip->Length() : length; }
        bool Loops() const { return loops.value_or(clip && clip->Loops()); }
    };

    explicit AnimatorController(const AssetSource& source);

    const std::vector<State>& States() const { return _states; }
    const std::vector<Way>& FromAll() const { return _fromAll; }
    std::vector<Share<Clip>> Clips() const; // without duplicates

    struct OwnedBehaviour
    {
        int state;
        Owned<StateBehaviour> behaviour;
    };

    std::vector<OwnedBehaviour> MakeBehaviours() const;

  private:
    using Behaviours = std::vector<std::pair<int, std::shared_ptr<const nlohmann::json>>>; // by state

    int Find(NameHash name) const;
    void AddStatesOf(const AnimatorController& other);

    std::vector<State> _states;
    std::vector<Way> _fromAll;
    Behaviours _behaviours;
};
} // namespace engine
