#include "engine/ui/ScrollView.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Rectangles.h"
#include <algorithm>
#include <cmath>

namespace engine
{
using ScrollMovement = ScrollView::Movement;
REFLECT_ENUM(ScrollMovement, Unrestricted, Elastic, Clamped)
REFLECT(ScrollView, Component, Field(_viewport), Field(_content), Field(_scrollsHorizontally),
        Field(_scrollsVertically), Field(_movement), Field(_elasticity), Field(changed))

namespace
{
float& On(int axis, Vec2& vector)
{
    return axis == 0 ? vector.x : vector.y;
}

float On(int axis, const Vec2& vector)
{
    return axis == 0 ? vector.x : vector.y;
}
} // namespace

// Measures view and content. Smaller content counts as filling the view, around its pivot, so that it can't be moved.
ScrollView::Extents ScrollView::Measure() const
{
    Extents extents;
    const SceneObject *view = Viewport(), *content = Content();
    if (!content) return extents;
    const Rect viewRect = view->LocalRect(), contentRect = content->LocalRect();
    Matrix toView; // not through world space: a dialog that is about to grow has no size there yet
    for (const SceneObject* at = content; at && at != view; at = at->Parent())
        toView = Matrix::From(at->LocalPosition(), at->LocalRotation(), at->LocalScale()) * toView;
    const Vec3 low = toView.Point({contentRect.x, contentRect.y, 0});
    const Vec3 high = toView.Point({contentRect.Right(), contentRect.Top(), 0});
    extents.view[0] = {viewRect.x, viewRect.width};
    extents.view[1] = {viewRect.y, viewRect.height};
    extents.content[0] = {low.x, high.x - low.x};
    extents.content[1] = {low.y, high.y - low.y};
    for (const int axis : {0, 1})
    {
        const float missing = extents.view[axis].size - extents.content[axis].size;
        if (missing <= 0) continue;
        extents.content[axis].start -= missing * On(axis, content->GetAnchoring().pivot);
        extents.content[axis].size += missing;
    }
    return extents;
}

// Returns how far the content has to move to fill the view again after `movement`.
float ScrollView::Beyond(const Extents& extents, int axis, float movement)
{
    const Extent &view = extents.view[axis], &content = extents.content[axis];
    const float low = view.start - (content.start + movement);
    const float high = low + view.size - content.size;
    const float beyond = low < 0 ? low : std::max(high, 0.0f);
    return std::abs(beyond) < 0.001f ? 0 : beyond;
}

Vec2 ScrollView::NormalizedPosition() const
{
    const Extents extents = Measure();
    Vec2 position;
    for (const int axis : {0, 1})
    {
        const float hidden = extents.content[axis].size - extents.view[axis].size;
        if (hidden > 0.01f) On(axis, position) = (extents.view[axis].start - extents.content[axis].start) / hidden;
    }
    return position;
}

void ScrollView::SetNormalizedPosition(Vec2 position)
{
    const Extents extents = Measure();
    Vec2 movement;
    for (const int axis : {0, 1})
    {
        const Extent &view = extents.view[axis], &content = extents.content[axis];
        On(axis, movement) = view.start - content.start - On(axis, position) * (content.size - view.size);
    }
    StopMovement();
    Move(movement);
}

void ScrollView::MoveInside()
{
    const Extents extents = Measure();
    Move({Beyond(extents, 0), Beyond(extents, 1)});
}

void ScrollView::Move(Vec2 movement)
{
    if (movement != Vec2{} && Content())
        Content()->SetAnchoredPosition(Content()->GetAnchoring().anchoredPosition + movement);
}

void ScrollView::Shift(Vec2 movement)
{
    Move(movement);
    _contentStart += movement;
    _lastPosition += movement;
}

// --- dragging

void ScrollView::OnInitializePotentialDrag(PointerEvent&)
{
    StopMovement();
}

void ScrollView::OnBeginDrag(PointerEvent& event)
{
    const auto point = ScreenToLocal(*Viewport(), event.position);
    if (_isDragging || !point || !Content()) return;
    _isDragging = true;
    _draggedBy = event.id;
    _dragStart = *point;
    _contentStart = _lastPosition = Content()->GetAnchoring().anchoredPosition;
}

void ScrollView::OnDrag(PointerEvent& event)
{
    const auto point = ScreenToLocal(*Viewport(), event.position);
    if (!_isDragging || event.id != _draggedBy || !point || !Content()) return;
    const Extents extents = Measure();
    Vec2 movement = _contentStart + *point - _dragStart - Content()->GetAnchoring().anchoredPosition;
    for (const int axis : {0, 1})
    {
        float& along = On(axis, movement);
        if (!(axis == 0 ? _scrollsHorizontally : _scrollsVertically)) along = 0;
        const float beyond = _movement == Movement::Unrestricted ? 0 : Beyond(extents, axis, along);
        along += beyond;
        if (_movement != Movement::Elastic || beyond == 0) continue;
        // The further content is pulled beyond its end, the less it follows, and never by more than the view's size.
        const float size = extents.view[axis].size, pull = std::abs(beyond) * 0.55f / size;
        along -= std::copysign(size * pull / (pull + 1), beyond);
    }
    Move(movement);
}

void ScrollView::OnEndDrag(PointerEvent& event)
{
    if (event.id == _draggedBy) EndDrag();
}

// Scrolls, or passes a turn that this list can't use to the list around it.
void ScrollView::OnPointerWheel(PointerEvent& event)
{
    const bool isSideways = !_scrollsVertically;
    const Extents extents = Measure();
    const bool isAllInView = extents.content[1].size <= extents.view[1].size;
    if ((isSideways ? event.wheel.x == 0 : isAllInView) && FindHandler<IPointerWheel>(Host()->Parent()))
        return PassOn<&IPointerWheel::OnPointerWheel>(*this, event);
    constexpr float notch = 160;
    _velocity = {};
    if (_scrollsHorizontally) _wheelLeft.x -= event.wheel.x * notch;
    (isSideways ? _wheelLeft.x : _wheelLeft.y) += event.wheel.y * (isSideways ? notch : -notch);
}

void ScrollView::FollowWheel(float seconds)
{
    const Extents extents = Measure();
    const Vec2 movement = _wheelLeft * (1 - std::exp(-18 * seconds));
    _wheelLeft = Length(_wheelLeft) < 1 ? Vec2{} : _wheelLeft - movement;
    Vec2 inside = movement;
    for (const int axis : {0, 1})
    {
        const float beyond = _movement == Movement::Unrestricted ? 0 : Beyond(extents, axis, On(axis, movement));
        On(axis, inside) += beyond;
        if (beyond != 0) On(axis, _wheelLeft) = 0;
    }
    Move(inside);
}

// --- in each frame

void ScrollView::OnDisabled()
{
    _isDragging = false;
    StopMovement();
}

void ScrollView::OnLateFrame()
{
    if (!Content()) return;
    const float seconds = static_cast<float>(MainLoop::FrameTime());
    if (!_isDragging && _wheelLeft != Vec2{})
        FollowWheel(seconds);
    else if (!_isDragging)
        Glide(seconds);
    else if (seconds > 0)
    {
        // Measures the speed, smoothed: the content keeps it when the finger lets go.
        const Vec2 position = Content()->GetAnchoring().anchoredPosition;
        const Vec2 speed = (position - std::exchange(_lastPosition, position)) / seconds;
        _velocity += (speed - _velocity) * std::min(1.0f, seconds * 10);
    }

    const Extents now = Measure();
    if (std::exchange(_told, now) != now) changed.Fire(NormalizedPosition());
}

void ScrollView::Glide(float seconds)
{
    const Extents extents = Measure();
    Vec2 movement;
    for (const int axis : {0, 1})
    {
        float& velocity = On(axis, _velocity);
        float& along = On(axis, movement);
        const float beyond = _movement == Movement::Unrestricted ? 0 : Beyond(extents, axis);
        if (velocity == 0 && beyond == 0) continue;
        if (beyond != 0 && _movement == Movement::Elastic)
        {
            // A critically damped spring.
            const float stiffness = 2 / std::max(_elasticity, 0.001f), decay = std::exp(-stiffness * seconds);
            const float push = velocity - stiffness * beyond;
            along = beyond + (push * seconds - beyond) * decay;
            velocity = (velocity - stiffness * push * seconds) * decay;
            if (std::abs(beyond - along) < 0.1f && std::abs(velocity) < 10) along = beyond, velocity = 0;
            continue;
        }
        velocity *= std::pow(0.135f, seconds); // the share of the speed that is left after one second
        if (std::abs(velocity) < 1) velocity = 0;
        along = velocity * seconds;
        if (_movement != Movement::Clamped) continue;
        const float tooFar = Beyond(extents, axis, along);
        along += tooFar;
        if (tooFar != 0) velocity = 0;
    }
    Move(movement);
}
} // namespace engine
