#pragma once
// Scrolls its content within a viewport: by a drag, the mouse wheel, momentum, or code. A RectMask on the viewport
// clips the content, for drawing and for the pointer.
//
//     { "name": "List", "components": [ { "type": "ScrollView", "viewport": "@./Viewport",
//                                         "content": "@./Viewport/Content", "scrollsHorizontally": false },
//                                       { "type": "TouchArea" } ], "children": [ … ] }
//
// The content's pivot decides where content that is smaller than the viewport rests: (0.5, 1) at the top.
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Signal.h"

namespace engine
{
class ScrollView : public Component,
                   public ILateFrameStep,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IPointerWheel
{
    REFLECTED(ScrollView)
  public:
    enum class Movement
    {
        Unrestricted,
        Elastic, // the content can be pulled beyond its ends, and springs back
        Clamped
    };

    // Fired with the normalized position after moves and changes of size, at most once per frame.
    Signal<Vec2> changed;

    SceneObject* Viewport() const { return _viewport ? _viewport.Get() : Host(); }
    void SetViewport(SceneObject* viewport) { _viewport = viewport; }
    SceneObject* Content() const { return _content.Get(); }
    void SetContent(SceneObject* content) { _content = content; }

    bool ScrollsHorizontally() const { return _scrollsHorizontally; }
    void SetScrollsHorizontally(bool scrolls) { _scrollsHorizontally = scrolls; }
    bool ScrollsVertically() const { return _scrollsVertically; }
    void SetScrollsVertically(bool scrolls) { _scrollsVertically = scrolls; }
    Movement MovementType() const { return _movement; }
    void SetMovementType(Movement movement) { _movement = movement; }
    float Elasticity() const { return _elasticity; } // roughly the seconds until it has sprung back

    // The scroll position: (0, 0) at the lower left end, (1, 1) at the upper right; 0 on an axis that is all in view.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);

    // The speed, in units of the viewport per second.
    Vec2 Velocity() const { return _velocity; }
    void SetVelocity(Vec2 velocity) { _velocity = velocity; }
    void StopMovement() { _velocity = _wheelLeft = {}; }
    void MoveInside();         // jumps back if the content is beyond its ends
    void Shift(Vec2 movement); // call it when content has grown or shrunk in front of the view; doesn't disturb a drag
    bool IsDragging() const { return _isDragging || _wheelLeft != Vec2{}; } // true for the wheel, too
    void EndDrag() { _isDragging = false; }                                 // even if the finger is still dragging

    void OnInitializePotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnPointerWheel(PointerEvent& event) override;

    void OnDisabled() override;
    void OnLateFrame() override;

  private:
    struct Extent // along one axis, in the space of the viewport
    {
        float start = 0, size = 0;
        friend bool operator==(const Extent&, const Extent&) = default;
    };

    struct Extents
    {
        Extent view[2], content[2];
        friend bool operator==(const Extents&, const Extents&) = default;
    };

    Extents Measure() const;
    static float Beyond(const Extents& extents, int axis, float movement = 0);
    void Move(Vec2 movement);
    void Glide(float seconds);
    void FollowWheel(float seconds);

    Ref<SceneObject> _viewport, _content;
    bool _scrollsHorizontally = true, _scrollsVertically = true;
    Movement _movement = Movement::Elastic;
    float _elasticity = 0.1f;

    Vec2 _velocity;
    Vec2 _wheelLeft; // the distance that the wheel still has to scroll
    bool _isDragging = false;
    int _draggedBy = 0; // the pointer that drags; further fingers are ignored
    Vec2 _dragStart, _contentStart, _lastPosition;
    Extents _told;
};
} // namespace engine
