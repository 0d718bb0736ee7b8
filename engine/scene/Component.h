#pragma once
// What an object of the scene can do. Components are written in templates by class name, with the members of their
// list:
//
//     class Spinner : public engine::Component, public engine::IFrameStep
//     {
//         REFLECTED(Spinner)
//       public:
//         void OnFrame() override { Host()->Turn(_degreesPerSecond * MainLoop::FrameTime()); }
//
//       private:
//         float _degreesPerSecond = 90;
//     };
//
// Call-ins, in this order. Below an inactive object none of them comes, but its components exist and can be called.
//
//     OnCreated    once, inside the call that first activates the object; in a copy for all before any OnEnabled
//     OnEnabled    whenever the component becomes active and enabled, inside the call that makes it so
//     OnStarted    once, before its first frame step
//     OnFrame, OnLateFrame    in each frame, for an IFrameStep or ILateFrameStep
//     OnDisabled   whenever the component stops being active and enabled
//     OnDestroyed  once, only if OnCreated came; the component dies right after
//
// The exception of a call-in is logged, and the other components go on.
#include "ZorvikCore/Cancellation.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Reflect.h"

namespace engine
{
class SceneObject;

class Component : public ::Object
{
    REFLECTED(Component)
  public:
    // The object that the component belongs to, for life.
    SceneObject* Host() const { return _host; }

    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return _isOn; }

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    // Cancelled when this component dies, also if it never woke: for work that isn't a flow of its own.
    CancellationToken LifeToken();

    // A flow of this component that also ends when it is disabled: `_blinking = StartRoutine(Blink());`
    Task<> StartRoutine(Task<> routine);
    static void StopRoutine(const Task<>& routine);

    // In OnEnabled: registers a listener that leaves before OnDisabled. `HearWhileEnabled<HeroUpdated, &X::OnHero>();`
    template <class E, auto M>
    void HearWhileEnabled()
    {
        using C = typename MemberOf<decltype(M)>::Class;
        if (!_isOn) return; // OnEnabled has just disabled the component
        E::template RegisterListener<M>(static_cast<C*>(this));
        _heard.push_back([](Component* self) { E::template UnregisterListener<M>(static_cast<C*>(self)); });
    }

  private:
    friend class SceneObject;
    friend class Engine;

    void End(); // ends its life

    SceneObject* _host = nullptr;
    bool _enabled = true;
    bool _isCreated = false;
    bool _isOn = false; // between OnEnabled and OnDisabled
    bool _isStarted = false;
    Owned<::Object> _routines;                // owns the flows that end with the next OnDisabled
    std::vector<void (*)(Component*)> _heard; // each stops hearing an event, with the next OnDisabled
    std::optional<CancellationSource> _life;
};

// Further call-ins, for components that also derive from these.
struct IFrameStep
{
    virtual ~IFrameStep() = default;
    virtual void OnFrame() = 0;
};

struct ILateFrameStep
{
    virtual ~ILateFrameStep() = default;
    virtual void OnLateFrame() = 0;
};

struct IAnimated // an animation has changed a member
{
    virtual ~IAnimated() = default;
    virtual void OnAnimated() = 0;
};

struct IParentChanged // an object above has another parent
{
    virtual ~IParentChanged() = default;
    virtual void OnParentChanged() = 0;
};

struct IChildrenChanged // of its own object: added, removed, moved, switched on or off
{
    virtual ~IChildrenChanged() = default;
    virtual void OnChildrenChanged() = 0;
};

struct IRectResized // its object's rectangle has another size since the last frame
{
    virtual ~IRectResized() = default;
    virtual void OnRectResized() = 0;
};
} // namespace engine
