#pragma once
// Touches and mouse on the interface: what they hit, and who hears of it.
//
//     class Card : public Component, public IPointerClick
//     {
//         void OnPointerClick(PointerEvent& event) override { Show(_details); }
//     };
//
// Only the top hit counts. Each kind of event goes to the nearest object, from there upwards, that handles this kind,
// and all its handlers hear it. So a list scrolls when it is dragged by its buttons: as soon as the drag begins, the
// pressed button hears "up", and no click follows. When the first tap of a double tap has brought something else under
// the finger, nobody hears the second one: it was meant for what was there before.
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

struct IPointerUp // wherever the pointer is by then
{
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};

struct IPointerClick // released where it was pressed
{
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};

// Objects further up are entered and left with those below them. A touch that ends leaves.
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

struct IPointerWheel // the mouse's wheel turns above the object
{
    virtual ~IPointerWheel() = default;
    virtual void OnPointerWheel(PointerEvent& event) = 0;
};

struct IPotentialDrag // the object is pressed, and may change the event's `useDragThreshold`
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

// The last thing that was pressed is selected, until something else is.
struct ISelection
{
    virtual ~ISelection() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;
};

// Lets the pointer through its object, and all below it, at places that aren't valid.
struct IPointerFilter
{
    virtual ~IPointerFilter() = default;
    virtual bool IsRaycastLocationValid(Vec2 screenPoint) const = 0;
};

// The nearest object, this one included, with an enabled handler of this kind.
template <class Handler>
SceneObject* FindHandler(SceneObject* from)
{
    for (SceneObject* at = from; at; at = at->Parent())
        for (const auto& component : at->Components())
            if (component->IsActiveAndEnabled() && Cast<Handler>(component.get())) return at;
    return nullptr;
}

// Calls all handlers of that kind on the object.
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

// Hands an event on unchanged, to the next object above: PassOn<&IDrag::OnDrag>(*this, event)
template <auto M>
void PassOn(const Component& from, PointerEvent& event)
{
    TellHandlers<M>(FindHandler<typename MemberOf<decltype(M)>::Class>(from.Host()->Parent()), event);
}

class Pointers : public EnginePart
{
  public:
    // All objects under a point that receive the pointer, the top one first.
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
        Ref<SceneObject> pressed, up, click, beginDrag, drag, endDrag; // who hears of this press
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
