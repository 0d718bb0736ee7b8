#include "toolkit/ui/Dimmer.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Image.h"

using namespace engine;

REFLECT(LoadingSpinnerDelay, Component, Field(_spinnerRoot, "SpinnerRoot"), Field(_showDelay, "ShowDelay"))

Dimmer::Dimmer(Image* image) : _image(image)
{
    if (image) _defaultImageAlpha = image->GetColor().a;
}

void Dimmer::StartTransition(bool toOn, float dimmingSeconds)
{
    StopTask();
    Image* image = _image.Get();
    if (!image) return;
    image->SetReceivesPointer(toOn); // while it fades out, what is below can be touched
    SceneObject& host = *image->Host();
    if (dimmingSeconds <= 0 || dimmingSeconds < MainLoop::SmoothFrameTime())
    {
        image->SetOpacity(_defaultImageAlpha);
        host.SetActive(toOn);
        return;
    }
    if (!toOn && !host.ActiveSelf()) return;
    if (toOn && host.ActiveSelf() && image->GetColor().a == _defaultImageAlpha) return;
    if (!host.ActiveSelf()) image->SetOpacity(0);
    host.SetActive(true);
    Fade(toOn ? _defaultImageAlpha : 0, dimmingSeconds, _fadeNumber).Forget();
}

Task<> Dimmer::Fade(float to, float seconds, int number)
{
    const double start = MainLoop::GameTime();
    const float from = _image->GetColor().a;
    for (float share = 0; share < 1;)
    {
        co_await NextFrame();
        if (number != _fadeNumber || !_image) co_return;
        share = std::min(static_cast<float>(MainLoop::GameTime() - start) / seconds, 1.0f);
        _image->SetOpacity(from + (to - from) * share);
    }
    _image->Host()->SetActive(to > 0);
}

void Dimmer::SetSortingParameters(float localZ, std::size_t siblingIndex)
{
    if (!_image) return;
    SceneObject& host = *_image->Host();
    host.SetSiblingIndex(siblingIndex);
    const Vec3 place = host.LocalPosition();
    host.SetLocalPosition({place.x, place.y, localZ});
}

Task<> LoadingSpinnerDelay::ShowLater()
{
    co_await Delay(_showDelay);
    ShowSpinner(true);
    Host()->SetSiblingIndex(static_cast<std::size_t>(-1)); // on top
}

void LoadingSpinnerDelay::ShowSpinner(bool shown)
{
    _spinnerRoot->SetActive(shown);
}
