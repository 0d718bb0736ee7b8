#include "battle/hud/CameraToggle.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/GameplayCameraService.h"
#include "engine/ui/Controls.h"
#include <cmath>

namespace battle
{
REFLECT(CameraToggleDrag, engine::Component)
REFLECT(CameraToggle, engine::Component, Field(_left), Field(_right), Field(_slider), Method(OnClick))

void CameraToggle::Init(float value)
{
    for (const auto& strip : {_left, _right})
    {
        if (!strip) continue;
        strip->Init(CameraToggleDrag::Dragged::To<&CameraToggle::OnDrag>(this));
        strip->Host()->SetActive(false);
    }
    _isLeft = false;
    if (_slider) _slider->SetValueSilently(value);
}

void CameraToggle::SetEnabled(bool isOffered)
{
    Host()->SetActive(isOffered);
}

void CameraToggle::OnCameraLevelChanged(float toValue, float duration)
{
    if (_slider && Host()->Active()) Slide(toValue, duration).Forget();
}

Task<> CameraToggle::Slide(float toValue, float duration)
{
    const auto turn = _slides.Next();
    const float from = _slider->Value();
    for (float time = 0; time < duration; time += static_cast<float>(MainLoop::FrameTime()))
    {
        _slider->SetValue(std::lerp(from, toValue, time / duration));
        co_await NextFrame();
        if (!turn.IsLatest() || !_slider) co_return;
    }
    _slider->SetValue(toValue);
}

void CameraToggle::OnClick()
{
    _isLeft = !_isLeft;
    Switch(_isLeft);
}

void CameraToggle::OnDrag(float distance)
{
    if (std::abs(distance) >= 1) Switch(distance < 0);
}

void CameraToggle::Switch(bool toSecondary)
{
    auto& cameras = The<GameplayCameraService>();
    if (toSecondary)
        cameras.SwitchToSecondaryPlacement();
    else
        cameras.SwitchToPrimaryPlacement();
}
} // namespace battle
