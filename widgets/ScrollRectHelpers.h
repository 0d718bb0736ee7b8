#pragma once
// Moves the scroll view beside it so that an item is at a given place.
//
//     co_await ScrollRectHelpers::AwaitPlace(levelNode); // for a node that was just made
//     _scroll->CenterItem(levelNode);
//
// A drag or the mouse wheel ends the movement. A view without room to scroll stays as it is.
#include "engine/ui/ScrollView.h"

class ScrollRectHelpers : public engine::Component,
                          public engine::IFrameStep,
                          public engine::IBeginDrag,
                          public engine::IEndDrag,
                          public engine::IPointerWheel
{
    REFLECTED(ScrollRectHelpers)
  public:
    void ScrollToTargetPosition(const engine::SceneObject* source, const engine::SceneObject* target, bool animate);
    void CenterItem(const engine::SceneObject* item, bool animate = true);
    static Task<> AwaitPlace(Ref<engine::SceneObject> item); // waits until the item is active, and its list laid out
    static Task<> ShowChosen(engine::SceneObject& item);     // centers it in its list, once it has its place there
    void SetContentWidth(float width);

    bool IsDragging() const { return _dragging; }
    bool IsScrolling() const { return _lerping; }

    void OnFrame() override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnPointerWheel(engine::PointerEvent&) override { _lerping = false; }

  private:
    float _movementDelay = 1; // seconds before it moves
    float _movementSpeed = 10;
    float _normalizedThreshold = 0.01f;
    Vec2 _targetNormalizedPosition;
    float _delayTimeLeft = 0;
    bool _lerping = false, _dragging = false;
};
