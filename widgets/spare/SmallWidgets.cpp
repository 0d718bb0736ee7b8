#include "widgets/spare/SmallWidgets.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include <algorithm>
#include <cmath>

using namespace engine;

REFLECT(SimpleSlider, Component, Field(_slider))
REFLECT(SimpleWipe, Component, Field(_container), Field(_inside), Field(_text), Field(_bottom))
REFLECT(RepeatButton, Component)
REFLECT(TooltipProxy, Component, Field(_proxyButton))
REFLECT(ToggleCanvas, Component, Field(canvas), Field(canvasVisible))

void SimpleSlider::Set(float percentage)
{
    if (!_slider) return;
    SceneObject& bar = *_slider->Host();
    Anchoring anchoring = bar.GetAnchoring();
    anchoring.anchorMax = {std::clamp(percentage, 0.0f, 1.0f), 1};
    bar.SetAnchoring(anchoring);
}

void SimpleSlider::SetColor(const Color& color)
{
    if (_slider) _slider->SetColor(color);
}

void SimpleWipe::Set(float remainingTime, float maxTime)
{
    if (_text)
    {
        _text->SetText(std::to_string(static_cast<int>(std::ceil(remainingTime * 100)) / 100));
        _text->SetEnabled(remainingTime > 0);
    }
    if (_bottom) _bottom->SetEnabled(remainingTime > 0);
    if (_inside && _container)
        _inside->SetSizeDelta({0, _container->LocalRect().height * std::clamp(remainingTime / maxTime, 0.0f, 1.0f)});
}

void RepeatButton::OnFrame()
{
    if (_pointerIsDown == _pointerWasDown) return;
    _pointerWasDown = _pointerIsDown;
    _callback(_pointerIsDown);
}

void TooltipProxy::TriggerTooltip()
{
    if (!_proxyButton) return;
    if (const ButtonAction action = _proxyButton->ActionCallback()) action().Forget();
}

void ToggleCanvas::OnStarted()
{
    if (canvas) canvas->SetEnabled(canvasVisible);
}

void ToggleCanvas::OnFrame()
{
    if (!canvas || !Engine::Current()->Part<Input>().IsButtonDown(0)) return; // a finger counts as this button
    canvasVisible = !canvasVisible;
    canvas->SetEnabled(canvasVisible);
}
