#include "engine/motion/Animator.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(Animator, Component, Field(_controller), Field(_manual), Prop(Speed, "speed"))

void Animator::SetController(Share<AnimatorController> controller)
{
    _controller = std::move(controller);
    _layers.clear();
}

void Animator::SetManual(bool manual)
{
    _manual = manual;
    if (IsActiveAndEnabled()) OnEnabled();
}

void Animator::OnEnabled()
{
    if (!_manual) Engine::Current()->Part<Motion>().Add(Motion::Turn::Animators, this);
}

void Animator::OnDisabled()
{
    for (std::size_t i = 0; i < _behaviours.size(); i++)
        CallIn(*this, [&] { _behaviours[i].behaviour->OnDisabled(*this); });
}

void Animator::OnDestroyed()
{
    for (std::size_t i = 0; i < _behaviours.size(); i++)
        CallIn(*this, [&] { _behaviours[i].behaviour->OnDestroyed(*this); });
}

// Prepares the animator, which starts over if its object was asleep. False without a controller.
bool Animator::Prepare()
{
    if (!_controller || _controller->States().empty()) return false;
    if (!_layers.empty() && _sleeps == Host()->Sleeps()) return true;
    if (_layers.empty())
    {
        _pose.emplace(*Host());
        _behaviours = _controller->MakeBehaviours();
    }
    int highest = 0;
    for (const auto& state : _controller->States()) highest = std::max(highest, state.layer);
    _layers.assign(static_cast<std::size_t>(highest) + 1, {});
    _flags.clear();
    _blendLength = 0;
    _isStale = true;
    _sleeps = Host()->Sleeps();
    return true;
}

int Animator::Find(NameHash name, int layer) const
{
    if (!_controller) return -1;
    const auto& states = _controller->States();
    for (std::size_t i = 0; i < states.size(); i++)
        if (states[i].hash == name && (layer < 0 || states[i].layer == layer)) return static_cast<int>(i);
    return -1;
}

void Animator::Play(NameHash name, float normalizedTime, int layer)
{
    const int state = Find(name, layer);
    if (state < 0 || !Prepare()) return;
    Enter(state, normalizedTime * _controller->States()[static_cast<std::size_t>(state)].Length(), 0);
}

void Animator::CrossFade(NameHash name, float seconds, int layer)
{
    const int state = Find(name, layer);
    if (state >= 0 && Prepare()) Enter(state, 0, seconds);
}

template <class F>
void Animator::Tell(int state, F&& tell)
{
    for (std::size_t i = 0; i < _behaviours.size(); i++)
        if (_behaviours[i].state == state) CallIn(*this, [&] { tell(*_behaviours[i].behaviour); });
}

void Animator::Enter(int state, double time, float blend)
{
    const auto& entered = _controller->States()[static_cast<std::size_t>(state)];
    Layer& layer = _layers[static_cast<std::size_t>(entered.layer)];
    const int left = std::exchange(layer.state, state);
    layer.time = time;
    layer.isNew = true;
    _blended = 0;
    _blendLength = left >= 0 ? blend : 0;
    if (_blendLength > 0) _pose->StartBlend();
    if (entered.clip) _pose->Begin(_pose->Bind(entered.clip));
    _isStale = true;
    if (left >= 0) Tell(left, [this](StateBehaviour& behaviour) { behaviour.OnExit(*this); });
    Tell(state, [this](StateBehaviour& behaviour) { behaviour.OnEnter(*this); });
}

NameHash Animator::CurrentState(int layer)
{
    if (!Prepare()) return {};
    const auto& states = _controller->States();
    if (layer >= 0 && layer < static_cast<int>(_layers.size()))
        if (const int state = _layers[static_cast<std::size_t>(layer)].state; state >= 0)
            return states[static_cast<std::size_t>(state)].hash;
    for (const auto& state : states)
        if (state.layer == layer) return state.hash; // which begins with the first step
    return {};
}

float Animator::NormalizedTime(int layer)
{
    if (!Prepare() || layer < 0 || layer >= static_cast<int>(_layers.size())) return 0;
    const Layer& asked = _layers[static_cast<std::size_t>(layer)];
    if (asked.state < 0) return 0;
    return static_cast<float>(asked.time / _controller->States()[static_cast<std::size_t>(asked.state)].Length());
}

bool Animator::IsOn(NameHash name) const
{
    return std::any_of(_flags.begin(), _flags.end(),
                       [name](const Flag& flag) { return flag.name == name && flag.isOn; });
}

void Animator::SetFlag(NameHash name, bool on)
{
    if (!Prepare()) return;
    _isStale = true;
    for (Flag& flag : _flags)
        if (flag.name == name)
        {
            flag.isOn = on;
            return;
        }
    _flags.push_back({name, on});
}

void Animator::SetTrigger(NameHash name)
{
    SetFlag(name, true);
    for (Flag& flag : _flags) flag.isTrigger |= flag.name == name;
}

const AnimatorController::Way* Animator::FindWay(const std::vector<AnimatorController::Way>& ways, const Layer& layer,
                                                 bool timePasses) const
{
    const auto& states = _controller->States();
    const auto& now = states[static_cast<std::size_t>(layer.state)];
    for (const auto& way : ways)
    {
        if (way.target == layer.state || states[static_cast<std::size_t>(way.target)].layer != now.layer) continue;
        if (way.when != 0 && !IsOn(way.when)) continue;
        if (way.unless != 0 && IsOn(way.unless)) continue;
        const bool hasReason = way.when != 0 || way.unless != 0;
        if (!hasReason && !timePasses) continue; // a state that is held at its end stays there
        if (layer.time >= way.after.value_or(hasReason ? 0.0f : 1.0f) * now.Length()) return &way;
    }
    return nullptr;
}

void Animator::StepLayer(std::size_t index, float seconds)
{
    const auto& states = _controller->States();
    if (_layers[index].state < 0)
    {
        const auto isHere = [index](const auto& state) { return state.layer == static_cast<int>(index); };
        const auto first = std::find_if(states.begin(), states.end(), isHere);
        if (first == states.end()) return;
        Enter(static_cast<int>(first - states.begin()), 0, 0);
    }

    const int number = _layers[index].state;
    const auto& state = states[static_cast<std::size_t>(number)];
    const double before = _layers[index].time, now = before + static_cast<double>(seconds * state.speed);
    _layers[index].time = now;
    _layers[index].isNew = false;
    const auto goesOn = [&] { return Alive() && index < _layers.size() && !_layers[index].isNew; };
    if (state.clip) state.clip->CallEvents(*Host(), before, now, state.Loops());
    Tell(number, [&](StateBehaviour& behaviour) {
        if (goesOn()) behaviour.OnStep(*this, static_cast<float>(now / state.Length()));
    });
    if (!goesOn()) return; // a behaviour chose another state

    const Layer& layer = _layers[index];
    const auto* way = FindWay(_controller->FromAll(), layer, seconds > 0);
    if (!way) way = FindWay(state.next, layer, seconds > 0);
    if (!way) return;
    for (Flag& flag : _flags)
        if (flag.name == way->when && flag.isTrigger) flag.isOn = false;
    Enter(way->target, 0, way->blend);
}

void Animator::Step(float seconds)
{
    if (!Host()->Active() || !Prepare()) return;
    seconds *= _speed;
    if (seconds == 0 && !_isStale) return;
    _isStale = false;
    _blended += std::abs(seconds);
    for (std::size_t i = 0; i < _layers.size() && Alive(); i++) StepLayer(i, seconds);
    if (Alive()) Show();
}

void Animator::Show()
{
    _pose->Rest();
    for (const Layer& layer : _layers)
    {
        if (layer.state < 0) continue;
        const auto& state = _controller->States()[static_cast<std::size_t>(layer.state)];
        if (!state.clip) continue;
        double time = layer.time;
        if (state.Loops()) time -= std::floor(time / state.Length()) * state.Length();
        _pose->Take(_pose->Bind(state.clip), static_cast<float>(time));
    }
    if (_blended < _blendLength) _pose->Blend(_blended / _blendLength);
    _pose->Show();
}

bool Animator::MoveOn(float seconds)
{
    if (_manual) return false;
    Step(seconds);
    return true;
}
} // namespace engine
