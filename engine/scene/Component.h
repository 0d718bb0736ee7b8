#pragma once
// Components: the behaviour of scene objects. Templates name them by class, and set their reflected members:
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
// Call-ins are the engine's callbacks. They come in this order. Components on or below an inactive object exist and can
// be called, but of these call-ins they only get OnDestroyed.
//
//     OnCreated    once, inside the call that first activates the object; for all of a copy before any OnEnabled
//     OnEnabled    whenever the component becomes active and enabled, inside the call that makes it so
//     OnStarted    once, before its first frame step
//     OnFrame, OnLateFrame    in each frame, for an IFrameStep or ILateFrameStep
//     OnDisabled   whenever the component stops being active and enabled
//     OnDestroyed  once, only if OnCreated came; the component dies right after
//
// An exception in a call-in is logged, and the other components carry on.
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

    // Returns a token that is cancelled when this component dies, even if it never woke: for work outside its flows.
    CancellationToken LifeToken();

    // Starts a flow that also ends when this component is disabled: `_blinking = StartRoutine(Blink());`
    Task<> StartRoutine(Task<> routine);
    static void StopRoutine(const Task<>& routine);

    // Listens until just before OnDisabled. Call it in OnEnabled: `HearWhileEnabled<HeroUpdated, &X::OnHero>();`
    template <class E, auto M>
    void HearWhileEnabled()
    {
        using C = typename MemberOf<decltype(M)>::Class;
        if (!_isOn) return; // OnEnabled has just disabled the component again
        E::template RegisterListener<M>(static_cast<C*>(this));
        _heard.push_back([](Component* self) { E::template UnregisterListener<M>(static_cast<C*>(self)); });
    }

  private:
    friend class SceneObject;
    friend class Engine;

    void End();

    SceneObject* _host = nullptr;
    bool _enabled = true;
    bool _isCreated = false;
    bool _isOn = false; // between OnEnabled and OnDisabled
    bool _isStarted = false;
    Owned<::Object> _routines;                // owns the flows that end with the next OnDisabled
    std::vector<void (*)(Component*)> _heard; // functions that each remove a listener, called at the next OnDisabled
    std::optional<CancellationSource> _life;
};

// Further call-ins. A component gets them if it also derives from these.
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

struct IAnimated // called after an animation has changed a member
{
    virtual ~IAnimated() = default;
    virtual void OnAnimated() = 0;
};

struct IParentChanged // called when the object, or one above it, gets a new parent
{
    virtual ~IParentChanged() = default;
    virtual void OnParentChanged() = 0;
};

struct IChildrenChanged // called when children of its own object are added, removed, moved, activated or deactivated
{
    virtual ~IChildrenChanged() = default;
    virtual void OnChildrenChanged() = 0;
};

struct IRectResized // called when its object's rectangle has changed its size since the last frame
{
    virtual ~IRectResized() = default;
    virtual void OnRectResized() = 0;
};
} // namespace engine
