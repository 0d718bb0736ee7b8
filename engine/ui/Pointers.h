#pragma once
// Sends touches and mouse events to the interface objects that they hit.
//
//     class Card : public Component, public IPointerClick
//     {
//         void OnPointerClick(PointerEvent& event) override { Show(_details); }
//     };
//
// Only the topmost hit counts. Each kind of event, except enter and exit, bubbles up to the nearest object that handles
// it, and all handlers on that object get it. So a list scrolls when it is dragged by its buttons: as soon as the drag
// begins, the pressed button gets "up", and no click follows. If the first tap of a double tap has brought something
// else under the finger, the second one is ignored: it was meant for what was there before.
#include "ZorvikCore/Event.h"
#include "engine/scene/CallIn.h"
#include "engine/scene/EnginePart.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
struct PointerEvent
{
    int id = 0;                   // of the touch, or Input::mouseId
    Vec2 position, pressPosition; // pixels from the lower left
    Vec2 movement;                // since the last frame
    bool useDragThreshold = true; // otherwise a drag begins with the slightest movement
    bool isDragging = false;
    Vec2 wheel; // notches: up is positive, and so is right
};

struct IPointerDown
{
    virtual ~IPointerDown() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};

struct IPointerUp // called wherever the pointer is by then
{
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};

struct IPointerClick // called if the pointer is released where it was pressed
{
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};

// An object stays entered while the pointer is over one below it. A touch leaves all objects when it ends.
struct IPointerEnter
{
    virtual ~IPointerEnter() = default;
    virtual void OnPointerEnter(PointerEvent& event) = 0;
};

struct IPointerExit
{
    virtual ~IPointerExit() = default;
    virtual void OnPointerExit(PointerEvent& event) = 0;
};

struct IPointerWheel // called when the mouse wheel turns over the object
{
    virtual ~IPointerWheel() = default;
    virtual void OnPointerWheel(PointerEvent& event) = 0;
};

struct IPotentialDrag // called when the object is pressed, and may change the event's `useDragThreshold`
{
    virtual ~IPotentialDrag() = default;
    virtual void OnInitializePotentialDrag(PointerEvent& event) = 0;
};

struct IBeginDrag
{
    virtual ~IBeginDrag() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};

struct IDrag
{
    virtual ~IDrag() = default;
    virtual void OnDrag(PointerEvent& event) = 0;
};

struct IEndDrag
{
    virtual ~IEndDrag() = default;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};

// An object is selected when it is pressed, until something else is pressed or selected.
struct ISelection
{
    virtual ~ISelection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
};

// Lets the pointer pass through its object, and all below it, at points that aren't valid.
struct IPointerFilter
{
    virtual ~IPointerFilter() = default;
    virtual bool IsRaycastLocationValid(Vec2 screenPoint) const = 0;
};

// Returns the nearest object, `from` included, with an enabled handler of this kind.
template <class Handler>
SceneObject* FindHandler(SceneObject* from)
{
    for (SceneObject* at = from; at; at = at->Parent())
        for (const auto& component : at->Components())
            if (component->IsActiveAndEnabled() && Cast<Handler>(component.get())) return at;
    return nullptr;
}

// Calls all handlers of a kind on an object.
template <auto M, class... A>
void TellHandlers(SceneObject* object, A&... event)
{
    using Handler = typename MemberOf<decltype(M)>::Class;
    if (!object) return;
    for (std::size_t i = 0; i < object->Components().size(); i++)
    {
        Component& component = *object->Components()[i];
        if (!component.IsActiveAndEnabled()) continue;
        if (auto* handler = Cast<Handler>(&component)) CallIn(component, [&] { (handler->*M)(event...); });
    }
}

// Passes an event to the next handler above, unchanged: PassOn<&IDrag::OnDrag>(*this, event)
template <auto M>
void PassOn(const Component& from, PointerEvent& event)
{
    TellHandlers<M>(FindHandler<typename MemberOf<decltype(M)>::Class>(from.Host()->Parent()), event);
}

class Pointers : public EnginePart
{
  public:
    // Finds all objects under a point that receive the pointer, the topmost first.
    static void HitTest(Vec2 screenPoint, std::vector<SceneObject*>& hits);

    float DragThreshold() const { return _dragThreshold; }
    void SetDragThreshold(float pixels) { _dragThreshold = pixels; }

    SceneObject* Selected() const { return _selected.Get(); }
    void Select(SceneObject* object);

    void OnStep(Step step) override;

  private:
    struct Pointer
    {
        PointerEvent event;
        std::vector<Ref<SceneObject>> over;                            // the top hit, and all above it
        Ref<SceneObject> pressed, up, click, beginDrag, drag, endDrag; // the receivers of this press's events
        bool isGone = false;
    };

    void Follow(const struct TouchSlot& slot);
    void Turn(const class Input& input);
    void MoveOver(Pointer& pointer, SceneObject* top);
    bool WasMeantForOther(Vec2 position, const SceneObject* click) const;
    bool IsStillMeant(const SceneObject& click, const SceneObject* now, const PointerEvent& event) const;
    void Press(Pointer& pointer, SceneObject* top);
    void Drag(Pointer& pointer) const;
    void Release(Pointer& pointer, SceneObject* top, bool isCanceled);

    std::vector<Pointer> _pointers;
    std::vector<SceneObject*> _hits;
    Ref<SceneObject> _selected;
    struct
    {
        Ref<SceneObject> object;
        Vec2 position;
        double time = -1;
    } _lastClick;
    float _dragThreshold = 10;
};
} // namespace engine
