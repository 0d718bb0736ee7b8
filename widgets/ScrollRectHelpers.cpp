#include "widgets/ScrollRectHelpers.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Rectangles.h"
#include <algorithm>

using namespace engine;

REFLECT(ScrollRectHelpers, Component, Field(_movementDelay), Field(_movementSpeed), Field(_normalizedThreshold))

static Vec2 CenterIn(const SceneObject& view, const SceneObject& object)
{
    const auto corners = WorldCorners(object);
    const Vec3 center = view.WorldMatrix().Inverse().Point((corners[0] + corners[2]) / 2);
    return {center.x, center.y};
}

void ScrollRectHelpers::ScrollToTargetPosition(const SceneObject* source, const SceneObject* target, bool animate)
{
    auto* scroll = Host()->Get<ScrollView>();
    const SceneObject* content = scroll ? scroll->Content() : nullptr;
    if (!content || !source || !target) return;
    const Vec2 way = CenterIn(*Host(), *target) - CenterIn(*Host(), *source);
    const Vec2 room = content->LocalRect().Size() - scroll->Viewport()->LocalRect().Size();
    Vec2 position = scroll->NormalizedPosition();
    const bool isFree = scroll->MovementType() == ScrollView::Movement::Unrestricted;
    const auto move = [isFree](bool scrolls, float& place, float distance, float space) {
        if (!scrolls || std::abs(space) < 0.5f) return; // the content just fits
        place -= distance / space;
        if (!isFree) place = std::clamp(place, 0.0f, 1.0f);
    };
    move(scroll->ScrollsHorizontally(), position.x, way.x, room.x);
    move(scroll->ScrollsVertically(), position.y, way.y, room.y);

    _lerping = animate;
    _targetNormalizedPosition = position;
    _delayTimeLeft = _movementDelay;
    if (!animate) scroll->SetNormalizedPosition(position);
}

Task<> ScrollRectHelpers::AwaitPlace(Ref<SceneObject> item)
{
    do co_await NextFrame();
    while (item && !item->Active());
    co_await NextFrame();
}

void ScrollRectHelpers::CenterItem(const SceneObject* item, bool animate)
{
    ScrollToTargetPosition(item, Host(), animate);
}

Task<> ScrollRectHelpers::ShowChosen(SceneObject& item)
{
    co_await AwaitPlace(&item);
    if (auto* list = item.GetInParents<ScrollRectHelpers>()) list->CenterItem(&item);
}

void ScrollRectHelpers::SetContentWidth(float width)
{
    auto* scroll = Host()->Get<ScrollView>();
    if (scroll && scroll->Content()) scroll->Content()->SetSize({width, scroll->Content()->LocalRect().height});
}

void ScrollRectHelpers::OnFrame()
{
    auto* scroll = Host()->Get<ScrollView>();
    if (!_lerping || !scroll) return;
    const auto seconds = static_cast<float>(MainLoop::FrameTime());
    if (_delayTimeLeft > 0)
    {
        _delayTimeLeft -= seconds;
        return;
    }
    const Vec2 left = _targetNormalizedPosition - scroll->NormalizedPosition();
    const float share = std::clamp(_movementSpeed * scroll->Elasticity() * seconds, 0.0f, 1.0f);
    scroll->SetNormalizedPosition(_targetNormalizedPosition - left * (1 - share));
    const Vec2 now = left * (1 - share);
    _lerping = now.x * now.x + now.y * now.y >= _normalizedThreshold * _normalizedThreshold;
}

void ScrollRectHelpers::OnBeginDrag(PointerEvent&)
{
    _lerping = false;
    _dragging = true;
}

void ScrollRectHelpers::OnEndDrag(PointerEvent&)
{
    _dragging = false;
}
