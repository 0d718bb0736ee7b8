#pragma once
// Lets the player switch between the two camera views of some matches by a tap. Its draggable strips are off.
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Flow.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointers.h"

namespace engine
{
class Slider;
}

namespace battle
{
// A strip that reports how far it is dragged. No template uses it yet.
class CameraToggleDrag : public engine::Component, public engine::IDrag
{
    REFLECTED(CameraToggleDrag)
  public:
    using Dragged = Delegate<void(float /*to the right*/)>;
    void Init(Dragged dragged) { _onDrag = std::move(dragged); }
    void OnDrag(engine::PointerEvent& event) override { _onDrag(event.movement.x); }

  private:
    Dragged _onDrag;
};

class CameraToggle : public engine::Component
{
    REFLECTED(CameraToggle)
  public:
    void Init(float value);
    void SetEnabled(bool isOffered);
    void OnCameraLevelChanged(float toValue, float duration); // slides the knob there within `duration` seconds

  private:
    Task<> Slide(float toValue, float duration);
    void OnClick();
    void OnDrag(float distance);
    void Switch(bool toSecondary);

    Ref<CameraToggleDrag> _left, _right;
    Ref<engine::Slider> _slider; // its knob shows the current view
    bool _isLeft = false;        // the last tap chose the secondary view
    Turns _slides;
};
} // namespace battle
