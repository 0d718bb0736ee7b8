#pragma once
// The dark layer below dialogs, and the spinner that is shown during longer waits.
#include "engine/scene/SceneObject.h"

namespace engine
{
class Image;
}

// Fades an image in and out. Full dimming is the alpha that the image has initially.
class Dimmer : public Object
{
  public:
    explicit Dimmer(engine::Image* image);

    // Starts a fade, which replaces a running one. If it is shorter than a frame, the image changes at once.
    void StartTransition(bool toOn, float dimmingSeconds);
    void StopTask() { ++_fadeNumber; } // leaves the alpha as it is

    void SetSortingParameters(float localZ, std::size_t siblingIndex);

  private:
    Task<> Fade(float to, float seconds, int number);

    Ref<engine::Image> _image;
    float _defaultImageAlpha = 1;
    int _fadeNumber = 0;
};

// Shows a spinner once the component has been enabled for a while: short waits show none.
//
//     { "type": "LoadingSpinnerDelay", "SpinnerRoot": "@./Circle" }
class LoadingSpinnerDelay : public engine::Component
{
    REFLECTED(LoadingSpinnerDelay)
  public:
    void SetDelay(float seconds) { _showDelay = seconds; }

    void OnEnabled() override { StartRoutine(ShowLater()).Forget(); }
    void OnDisabled() override { ShowSpinner(false); }

  private:
    Task<> ShowLater();
    void ShowSpinner(bool shown);

    Ref<engine::SceneObject> _spinnerRoot;
    float _showDelay = 1;
};
