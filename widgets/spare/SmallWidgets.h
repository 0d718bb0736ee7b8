#pragma once
// Bars, a countdown, and hold-down buttons.
//
//     _progress->Set(done / static_cast<float>(all));
//     _faster->Init({this, [this](bool isHeld) { SetFast(isHeld); }});
#include "ZorvikCore/Delegate.h"
#include "engine/ui/Pointers.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/TooltipManager.h"

namespace engine
{
class Canvas;
class Image;
class Label;
} // namespace engine

// A bar that fills its width from the left.
class SimpleSlider : public engine::Component
{
    REFLECTED(SimpleSlider)
  public:
    void Set(float percentage); // from 0 to 1
    void SetColor(const Color& color);

  private:
    Ref<engine::Image> _slider;
};

// A bar that shrinks with the time left, and the time as a number.
class SimpleWipe : public engine::Component
{
    REFLECTED(SimpleWipe)
  public:
    void Set(float remainingTime, float maxTime);
    void OnCreated() override { Set(0, 1); }

  private:
    Ref<engine::SceneObject> _container, _inside; // as high as the container at first
    Ref<engine::Label> _text;
    Ref<engine::Image> _bottom;
};

// A button that reports when it is pressed, and when it is released or the pointer leaves it.
class RepeatButton : public engine::Component,
                     public engine::IPointerDown,
                     public engine::IPointerUp,
                     public engine::IPointerExit,
                     public engine::IFrameStep
{
    REFLECTED(RepeatButton)
  public:
    void Init(Delegate<void(bool isDown)> callback) { _callback = std::move(callback); }

    void OnPointerDown(engine::PointerEvent&) override { _pointerIsDown = true; }
    void OnPointerUp(engine::PointerEvent&) override { _pointerIsDown = false; }
    void OnPointerExit(engine::PointerEvent&) override { _pointerIsDown = false; }
    void OnFrame() override;

  private:
    Delegate<void(bool)> _callback;
    bool _pointerIsDown = false, _pointerWasDown = false;
};

// While a tutorial takes the touches, shows a tooltip by running a button's action.
class TooltipProxy : public engine::Component, public ITooltipable
{
    REFLECTED(TooltipProxy)
  public:
    void TriggerTooltip() override;

  private:
    Ref<ZorvikButton> _proxyButton;
};

// Each tap, wherever it lands, shows or hides a canvas.
class ToggleCanvas : public engine::Component, public engine::IFrameStep
{
    REFLECTED(ToggleCanvas)
  public:
    void OnStarted() override;
    void OnFrame() override;

  private:
    Ref<engine::Canvas> canvas;
    bool canvasVisible = false;
};
